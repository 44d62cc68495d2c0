# Sourced by play and tools/drive from the top folder: builds a program and packs the content, if anything has changed.
. tools/setup.sh
[ -f build/dev/build.ninja ] || cmake --preset dev >/dev/null
if [ -x "build/dev/bin/$1" ]; then
    out=$(ninja -C build/dev --quiet "$1" content) || { echo "$out" >&2; exit 1; }
else
    echo "Building; the first time takes a few minutes." >&2
    ninja -C build/dev "$1" content >&2
fi

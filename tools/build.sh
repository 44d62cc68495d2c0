# Sourced from the top folder, with a program and perhaps a preset: builds it and packs the content, if anything has changed.
. tools/setup.sh
preset=${2:-dev}
[ -f build/$preset/build.ninja ] || cmake --preset "$preset" >/dev/null
if [ -x "build/$preset/bin/$1" ]; then
    out=$(ninja -C build/$preset --quiet "$1" content) || { echo "$out" >&2; exit 1; }
else
    echo "Building; the first time takes a few minutes." >&2
    ninja -C build/$preset "$1" content >&2
fi

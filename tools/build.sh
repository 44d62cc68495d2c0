# Sourced from the top folder: installs what is missing, and gives `build PRESET [TARGET...]`. Without a target it builds
# everything. Two builds in one folder would ruin each other's files, so the second one waits.
. tools/setup.sh
build() {
    local preset=$1 out
    shift
    mkdir -p "build/$preset"
    {
        flock -n 9 || { echo "Another build is at work in build/$preset; waiting for it." >&2; flock 9; }
        [ "build/$preset/build.ninja" -nt CMakePresets.json ] || cmake --preset "$preset" >/dev/null
        if [ -x "build/$preset/bin/${1:-none}" ]; then  # what little has changed is of no interest
            out=$(ninja -C "build/$preset" --quiet "$@") || { echo "$out" >&2; return 1; }
        else
            [ -d "build/$preset/bin" ] || echo "Building; the first time takes a few minutes." >&2
            ninja -C "build/$preset" "$@" >&2
        fi
    } 9>"build/$preset/lock"
}

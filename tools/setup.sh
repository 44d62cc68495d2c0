# Sourced by build.sh: installs what the build needs and is not there yet, on Debian 12 and 13. $more names further packages.
packages="clang-19 clang-format-19 libclang-rt-19-dev lld-19 cmake ninja-build ccache pkg-config
libsdl2-dev libpng-dev libharfbuzz-dev libfreetype-dev libopenal-dev libsndfile1-dev libpugixml-dev libicu-dev
libssl-dev libcurl4-openssl-dev libzip-dev librsvg2-dev nlohmann-json3-dev libfluidsynth-dev fluid-soundfont-gm
fonts-noto-cjk libgtest-dev libgmock-dev ${more-}"

# dpkg-query fails for a package that it has never heard of, which here only means that it is missing.
have=" $(dpkg-query -W -f='${Package}:${db:Status-Status} ' $packages 2>/dev/null || true) "
missing=$(for p in $packages; do [[ $have == *" $p:installed "* ]] || printf '%s ' "$p"; done)
if [ -n "$missing" ]; then
    if ! command -v apt-get >/dev/null; then
        echo "Pelmora knows the packages of Debian 12 and 13. On this system, please install the equivalents of: $missing" >&2
        exit 1
    fi
    echo "Installing what the build needs and this machine lacks: $missing" >&2
    as_root=$([ "$(id -u)" = 0 ] || echo sudo)
    if ! said=$($as_root sh -c "apt-get update -qq && DEBIAN_FRONTEND=noninteractive apt-get install -y -qq $missing" 2>&1); then
        echo "$said" | tail -n 20 >&2
        echo "The packages could not be installed; Debian 12 and 13 have them all. As root, please run: apt-get install $missing" >&2
        exit 1
    fi
fi

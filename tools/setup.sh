# Sourced by play and check: installs what the build needs and is not there yet.
packages="clang-16 libclang-rt-16-dev lld-16 cmake ninja-build ccache pkg-config
libsdl2-dev libpng-dev libharfbuzz-dev libfreetype-dev libopenal-dev libsndfile1-dev libpugixml-dev libicu-dev
libssl-dev libcurl4-openssl-dev libzip-dev librsvg2-dev nlohmann-json3-dev libfluidsynth-dev fluid-soundfont-gm fonts-noto-cjk libgtest-dev $more"

have=" $(dpkg-query -W -f='${Package}:${db:Status-Status} ' $packages 2>/dev/null) "
missing=$(for p in $packages; do [[ $have == *" $p:installed "* ]] || printf '%s ' "$p"; done)
if [ -n "$missing" ]; then
    if ! grep -qsx 'ID=debian' /etc/os-release; then
        echo "Pelmora builds on Debian 12. On this system, please install the equivalents of: $missing"
        exit 1
    fi
    echo "Installing what the build needs and this machine lacks: $missing"
    as_root=$([ "$(id -u)" = 0 ] || echo sudo)
    $as_root sh -c "apt-get update -qq && DEBIAN_FRONTEND=noninteractive apt-get install -y -qq $missing" >/dev/null || exit 1
fi

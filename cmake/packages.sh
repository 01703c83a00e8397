# For ./start and ./check: what the house is built with, all from the distribution.

BUILD_PACKAGES="clang-16 lld-16 cmake ninja-build pkg-config python3 qt6-base-dev qt6-svg-dev
    qt6-translations-l10n libgl-dev libxcb1-dev libsqlitecpp-dev libsqlite3-dev libzip-dev libxlsxwriter-dev
    qt6-serialport-dev libcurl4-openssl-dev ca-certificates libssl-dev libzxing-dev mdbtools-dev pulseaudio-utils
    fonts-liberation xdg-utils"
TEST_PACKAGES="libclang-rt-16-dev llvm-16 libgtest-dev libbenchmark-dev clang-format sqlite3 poppler-utils
    python3-pyftpdlib python3-openssl openssl python3-openpyxl zbar-tools"
SCREEN_PACKAGES="tigervnc-standalone-server tigervnc-tools openbox"

# Installs those of the packages that are missing; asks for nothing when all are there.
install_missing() {
    command -v dpkg-query >/dev/null || { echo "This script installs packages on Debian only; install: $*" >&2; return 0; }
    local missing=()
    local known
    # It also fails for a package that it has never heard of.
    known=" $({ dpkg-query -W -f='${db:Status-Abbrev}${binary:Package} ' "$@" 2>/dev/null || true; } | sed 's/:[a-z0-9]*//g') "
    for package in "$@"; do
        [[ $known == *"ii $package "* ]] || missing+=("$package")
    done
    [ ${#missing[@]} -eq 0 ] && return
    echo "Installing: ${missing[*]}"
    local root=()
    [ "$(id -u)" -eq 0 ] || root=(sudo)
    "${root[@]}" apt-get update -qq
    "${root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}" >/dev/null
}

# build FOLDER [cmake options]: configures a folder once, then builds what has changed.
# CXX names another compiler than clang 16, which builds the house in a third of the time.
build() {
    local folder=$1
    shift
    [ -f "$folder/build.ninja" ] || CXX=${CXX:-clang++-16} cmake -S . -B "$folder" -G Ninja "$@" >/dev/null
    ninja -C "$folder" --quiet
}

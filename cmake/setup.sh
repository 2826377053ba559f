# Sourced by ./run and ./test: installs what is missing, then configures and builds one preset.

cd "$(dirname "${BASH_SOURCE[0]}")/.." || exit 1

install_packages()
{
    local missing=() name
    for name in $(cat cmake/packages.txt "$@"); do
        dpkg-query -W -f='${Status}' "$name" 2>/dev/null | grep -q 'ok installed' || missing+=("$name")
    done
    [ ${#missing[@]} -eq 0 ] && return
    local root=()
    [ "$(id -u)" -eq 0 ] || root=(sudo)
    echo "Installing: ${missing[*]}"
    "${root[@]}" apt-get update -q >/dev/null
    DEBIAN_FRONTEND=noninteractive "${root[@]}" apt-get install -q -y --no-install-recommends "${missing[@]}" >/dev/null
}

# build PRESET [TARGET ...]
build()
{
    local preset=$1
    shift
    if [ ! -f "build/$preset/build.ninja" ]; then
        cmake --preset "$preset" >/dev/null || cmake --preset "$preset" || return 1
    fi
    cmake --build --preset "$preset" ${*:+--target "$@"}
}

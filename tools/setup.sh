# Shared by ./play and ./check: installs missing packages and builds. Sourced from the project's root.

# install_packages play|check
install_packages() {
    local wanted missing=() package sudo=()
    if [ "$1" = play ]; then
        wanted=$(sed '/^\[check\]/,$d; /^#/d' tools/packages.txt)
    else
        wanted=$(sed '/^[[#]/d' tools/packages.txt)
    fi
    if ! command -v dpkg-query >/dev/null; then
        echo "This is not Debian: install the equivalents of tools/packages.txt yourself." >&2
        return
    fi
    for package in $wanted; do
        dpkg-query -W -f '${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing+=("$package")
    done
    [ ${#missing[@]} -gt 0 ] || return 0

    if [ "$(id -u)" != 0 ]; then
        if ! command -v sudo >/dev/null; then
            echo "There is no sudo here. As root, run: apt-get install ${missing[*]}" >&2
            return 1
        fi
        sudo=(sudo)
    fi
    echo "Installing missing packages with ${sudo[*]:+sudo }apt-get: ${missing[*]}"
    local apt=("${sudo[@]}" env LC_ALL=C DEBIAN_FRONTEND=noninteractive apt-get -qq)
    run_apt "${apt[@]}" update
    run_apt "${apt[@]}" install -y --no-install-recommends "${missing[@]}"
}

# run_apt COMMAND...: waits while another program holds one of apt's locks, as a fresh machine's own daily update does for
# its first minutes.
run_apt() {
    local said tries=0
    until said=$("$@" 2>&1 >&3); do
        [[ $said == *"Could not get lock"* && $((++tries)) -lt 30 ]] || { echo "$said" >&2; return 1; }
        [ $tries != 1 ] || echo "Waiting for another program that holds the package lock"
        sleep 10
    done 3>&1
    grep '^W: ' <<<"$said" >&2 || true  # as when the network is missing
}

# is_configured FOLDER: false too if the project has been moved or copied since, as the folder then builds the old one.
is_configured() {
    [ -f "$1/build.ninja" ] && [ "$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$1/CMakeCache.txt")" -ef "$PWD" ]
}

# configure PRESET FOLDER [CMAKE ARGUMENTS...]
configure() {
    local launcher fresh=--fresh
    launcher=$(command -v ccache || true)
    ! is_configured "$2" || fresh=
    cmake $fresh --preset "$1" "${@:3}" -DCMAKE_CXX_COMPILER_LAUNCHER="$launcher" --log-level=WARNING >/dev/null
}

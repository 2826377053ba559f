# Sourced by ./run and ./test: installs what is missing, then configures and builds one preset.

cd "$(dirname "${BASH_SOURCE[0]}")/.." || exit 1

# What the administrator makes in somebody's folder, as "sudo ./run" does, belongs to its owner in the end: he couldn't build there again.
project=$PWD
[ "$(id -u)" -ne 0 ] || [ -O . ] || trap 'chown -R --reference="$project" "$project"/{build,saved} 2>/dev/null' EXIT

# A memory stick takes the right to run from what is copied over it. Programs get it back by being made anew.
if [ ! -x run ]; then
    grep -rlIZ '^#!' run test .ci bench data tests | xargs -0 chmod +x 2>/dev/null
    [ -x run ] || { echo "No program can run in $PWD, as on a memory stick. Copy the folder to the computer's own disk." >&2; exit 1; }
    rm -f build/*/.ninja_log
fi

# Options in capitals. Bash would go by the player's language, and a Turkish "i" keeps its dot.
upper()
{
    tr a-z A-Z <<< "$*"
}

# install_packages LIST ...: the lists lie in cmake/packages.
install_packages()
{
    command -v apt-get >/dev/null || return 0       # elsewhere CMake names what is missing
    local missing=() list name
    for list in "$@"; do
        for name in $(cat "cmake/packages/$list.txt"); do
            dpkg-query -W -f='${Status}' "$name" 2>/dev/null | grep -q 'ok installed' || missing+=("$name")
        done
    done
    [ ${#missing[@]} -eq 0 ] && return
    local root=()
    [ "$(id -u)" -eq 0 ] || root=(sudo)
    echo "Installing: ${missing[*]}"
    # The system may be installing its own updates.
    local install='apt-get update -q; apt-get -o DPkg::Lock::Timeout=600 install -q -y --no-install-recommends "$@"'
    if ! "${root[@]}" env DEBIAN_FRONTEND=noninteractive bash -c "$install" - "${missing[@]}" >/dev/null; then
        echo "They are not installed. An administrator does it with: apt-get install --no-install-recommends ${missing[*]}" >&2
        return 1
    fi

    # What can be built depends on what is installed.
    rm -f build/*/build.ninja
}

# A folder that was moved or copied still names the one that it was built in.
configure()
{
    local cache="build/$1/CMakeCache.txt"
    [ ! -f "$cache" ] || [ "$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$cache")" -ef . ] || rm -f "$cache" "build/$1/build.ninja"
    [ -s "build/$1/build.ninja" ] || cmake --preset "$1" >/dev/null
}

list_sources()
{
    find CMake* cmake src data tests bench -type f -printf '%T@ %s %p\n' 2>/dev/null | LC_ALL=C sort
}

# What has changed since the last build must be newer than what was built of it, whatever its date says: a friend's track keeps its own
# when it is copied here, and the clock may have been ahead. Where it is still older now, the build is dated in the future, and made anew.
renew_dates()
{
    local built=build/$1 file
    local known=$built/sources log=$built/.ninja_log
    [ ! -f "$known" ] || while read -r _ _ file; do
        [ "$file" -nt "$log" ] || touch "$file"
        [ "$file" -nt "$log" ] || { rm "$log" "$built/build.ninja"; find "$built" -newermt now -exec touch -h {} +; }
    done < <(list_sources | LC_ALL=C comm -13 "$known" -)
    list_sources > "$known~" && mv "$known~" "$known"       # a full disk would empty it, and the next start make all anew
}

# A power cut can leave empty files that count as built. An installation has some of its own.
distrust_empty_files()
{
    local built=(-name '*.o' -o -name '*.so' -o -name '*.vix' -o -perm -u+x ! -name '*.*' ! -path '*/installation/*')
    [ -z "$(find "build/$1" -type f -empty \( "${built[@]}" \) -print -delete)" ] || rm -f "build/$1/.ninja_log"
}

# build PRESET [TARGET ...]: one at a time, though the game and a server may be started at the same moment.
build()
{
    local preset=$1
    shift
    mkdir -p "build/$preset"
    (
        flock -n 9 || { echo "Waiting for another build of this folder"; flock 9; }
        distrust_empty_files "$preset"
        renew_dates "$preset"
        configure "$preset" && cmake --build --preset "$preset" ${*:+--target "$@"}
    ) 9< "build/$preset"
}

# The same for somebody who wants to play: one line that counts the steps, and the compiler's words only after a failure.
build_quietly()
{
    mkdir -p build
    NINJA_STATUS='Building %p (%f of %t) ' build "$@" 2>&1 | tee build/run.log | show_progress
    [ "${PIPESTATUS[0]}" -eq 0 ] || { grep -v '^Building ' build/run.log; return 1; }
}

# A build would replace the plug-ins, texts and tracks that it still reads.
game_is_open()
{
    local lock=$HVN_SETTINGS/WOProgramInstance.lock
    [ -e "$lock" ] && ! flock -n "$lock" true
}

# build_server [OPTION ...]: what the server program needs for these options. A hidden master browser needs neither Qt nor the game.
build_server()
{
    local options=" $(upper "$*") " lists=(play server) targets=(marvane) game=()
    if [ $# -gt 0 ] && [[ ! $options =~ \ -(MB|HIDE)\  ]]; then
        lists+=(dialogs)
        targets+=(marvane_windows)
    fi
    if [[ $options =~ \ -L[CM] ]] && ! game_is_open; then
        game=(hvn plugins installation)
    fi
    install_packages "${lists[@]}" && build_quietly release "${targets[@]}" "${game[@]}" || return 1
    [ ${#game[@]} -eq 0 ] || data/deliver build/release/installation saved/game
}

show_progress()
{
    local line shown="" pattern='^Building +([0-9]+)% \([0-9]+ of ([0-9]+)\)'
    while IFS= read -r line; do
        [[ $line != Waiting* ]] || echo "$line"
        [[ $line =~ $pattern ]] && [ "${BASH_REMATCH[2]}" -gt 10 ] || continue
        if [ -t 1 ]; then
            printf '\r%s ' "${BASH_REMATCH[0]}"
        elif [ "$((BASH_REMATCH[1] / 10))" != "$shown" ]; then
            echo "${BASH_REMATCH[0]}"
        fi
        shown=$((BASH_REMATCH[1] / 10))
    done
    [ -z "$shown" ] || [ ! -t 1 ] || echo
}

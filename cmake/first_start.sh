# Sourced by ./run: what an installer would do before the game's first start.
source "$(dirname "${BASH_SOURCE[0]}")/lasting_files.sh"

# "1920x1080": of the main screen, on which the game opens, else of the first one that is on or plugged in. Nothing when none is known.
desktop_resolution()
{
    local screens
    screens=$(xrandr --current 2>/dev/null | grep ' connected ')
    { grep ' primary ' <<< "$screens"; echo "$screens"; cat /sys/class/drm/*/modes; } 2>/dev/null | grep -oE -m1 '\b[0-9]+x[0-9]+'
}

has_graphics_card()
{
    local device
    for device in /dev/dri/renderD* /dev/nvidia0; do
        [ -r "$device" ] && [ -z "$LIBGL_ALWAYS_SOFTWARE" ] && return
    done
    return 1
}

# Versions up to 27 December 2026 saved into the folder that the build writes to. That becomes "saved", or "saved/older" where a newer
# version has saved already. The files of its game are taken for delivered ones, but for scripts, which editors could save: "as_built" has
# those as they were delivered. Interrupted anywhere, it goes on at the next start.
take_over_saved()
{
    local old=build/release older=build/release/older part lock
    [ -e $old/installation/Log.txt ] || [ -d $old/server ] || [ -d $old/settings ] || [ -d $older ] || return 0
    for lock in {$old/settings,$old/server,"$HVN_SETTINGS"}/*.lock; do
        [ ! -e "$lock" ] || flock -n "$lock" true || { echo "First end what still runs from this folder." >&2; return 1; }
    done
    mkdir -p -m 700 $older
    for part in settings server; do
        [ ! -d $old/$part ] || mv -T $old/$part $older/$part || return 1
    done
    if [ -d $old/installation ] && [ ! -d $older/game ]; then
        (cd $old/installation && find System HVN -type f ! -path '*/Resources/*.ini' -exec sha1sum {} +) > $older/delivered
        [ ! -d $old/as_built ] || (cd $old/as_built && find System HVN -type f -exec sha1sum {} +) >> $older/delivered
        sync $older/delivered
        mv -T $old/installation $older/game || return 1
    fi
    if rmdir saved 2>/dev/null; then
        mv -T $older saved && echo "Players, records and settings now lie in the folder \"saved\"."
    else
        mv -T --backup=numbered $older saved/older &&
            echo "An older version has saved here, too. Its players and server now lie in \"saved/older\", which can take the place of \"saved\"."
    fi
}

# name_installation SETTINGS_FOLDER INSTALLATION: the settings may name another one. The folder was moved or copied, or a venue's desk has
# started a game of its own with them.
name_installation()
{
    local file="$1/Software-Pelomir-Obrenn.settings" path="C:${2//\//\\\\}\\\\"      # as the engine writes it
    mkdir -p "$1" && touch "$file" || return
    grep -qF "System Path=\"$path;\"" "$file" && return
    sed -i '/^ *Path *=.*release.*installation/d' "$1"/*LaunchClient.settings 2>/dev/null
    sed -i -E '/^ *((Active )?(System|Log) Path|Map File) *=/d' "$file"
    add_lines "$file" "System Path=\"$path;\"" "Log Path=\"$path;\""
}

# choose_first_screen SETTINGS_FOLDER: the whole desktop with a graphics card; without one a window that the processor can fill.
# Whatever a player has chosen stays; 800x600 as the only choice is what the engine writes when nobody has.
choose_first_screen()
{
    local file="$1/Software-Pelomir-Obrenn.settings" resolution=1280x720 full_screen=0 desktop
    # Over SSH, and for a service, the graphics card may be out of reach: the first start at this machine's own screen chooses.
    [[ $DISPLAY == :* || $WAYLAND_DISPLAY || $XDG_SEAT ]] || return 0
    grep -vE '^ *Resolution *= *"800x600;?"\s*$' "$file" | grep -q '^ *Resolution *=' && return

    if has_graphics_card && desktop=$(desktop_resolution); then
        resolution=$desktop
        full_screen=1
    fi
    sed -i '/^ *\(Resolution\|Active Resolution\|Render Flags\) *=/d' "$file"
    add_lines "$file" "Resolution=\"$resolution\"" 'Active Resolution=0' "Render Flags=$full_screen"
}

# choose_first_language SETTINGS_FOLDER: the game begins in the desktop's language, if it has texts in that one.
choose_first_language()
{
    local file="$1/Software-Pelomir-Obrenn.settings" language
    case ${LC_ALL:-${LC_MESSAGES:-$LANG}} in
        de*) language=1031 ;;
        fr*) language=1036 ;;
        pl*) language=1045 ;;
        ru*) language=1049 ;;
        *) return ;;
    esac
    grep -q '^ *Language *=' "$file" || add_lines "$file" "Language=$language"
}

# choose_game_session FILE: the engine opens the session that was used last, and that may be one of the tools.
# A damaged file gets back what it lacks: without AUTOLAUNCH every start would ask for a session. One without any text the engine mends.
choose_game_session()
{
    grep -q '^\[Session\]' "$1" || printf '\n[Session]\n' >> "$1"
    grep -q '^AUTOLAUNCH=' "$1" || sed -i '/^\[Session\]/a AUTOLAUNCH=1' "$1"
    grep -q '^RECENT_SESSIONS=' "$1" || sed -i '/^\[Session\]/a RECENT_SESSIONS=Game' "$1"
    grep -qE '^RECENT_SESSIONS=Game([,[:space:]]|$)' "$1" && return
    sed -i -E '/^RECENT_SESSIONS=/{s/,Game([,[:space:]]|$)/\1/; s/=/=Game,/; s/,([[:space:]]*)$/\1/}' "$1"
}

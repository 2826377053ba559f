# Sourced by the scripts that write what must last: a power cut leaves a file as it was before, or as it is after the call.

# put_in_place FILE: a new one has been written beside it, as FILE~.
put_in_place()
{
    sync "$1~" && mv -T "$1~" "$1" && sync "$(dirname "$1")"
}

# give_file FILE SOURCE: a copy, unless there is one. An empty file is none: older versions let a power cut empty it.
give_file()
{
    [ -s "$1" ] || { mkdir -p "$(dirname "$1")" && cp "$2" "$1~" && put_in_place "$1"; }
}

# add_lines FILE LINE ...
add_lines()
{
    local file=$1
    shift
    rm -f "$file~"
    [ ! -e "$file" ] || cp -p "$file" "$file~" || return
    [ -z "$(tail -qc1 "$file~" 2>/dev/null)" ] || echo >> "$file~"     # the last line may have no end, once edited by hand
    printf '%s\n' "$@" >> "$file~" && put_in_place "$file"
}

# What the tests share that try the program from outside; they get the program as their first argument.
set -uo pipefail

# A program that never answers must not hold up everything else.
if [ -z "${test_has_a_limit:-}" ]; then
    test_has_a_limit=yes timeout 900 "$0" "$@"
    status=$?
    [ $status -ne 124 ] || echo "FAILED  it doesn't end within 15 minutes"
    exit $status
fi

program=$(realpath "$1")
room=$(mktemp -d)
export APPDATA=$room/config XDG_RUNTIME_DIR=$room/runtime XDG_CONFIG_HOME=$room/xdg
export QT_SCALE_FACTOR=0.5 QT_SCREEN_SCALE_FACTORS=0.5  # the display scale is ours to apply
export LC_ALL=C.UTF-8  # in the locale C, xdotool types no accents
export ASAN_OPTIONS=detect_leaks=0:${ASAN_OPTIONS:-}
mkdir -m 700 "$APPDATA" "$XDG_RUNTIME_DIR" "$XDG_CONFIG_HOME"
settings=$APPDATA/Quillaby/settings.ini
passed=0 failed=0
running=

trap 'kill $(jobs -p) 2>/dev/null; wait 2>/dev/null; rm -rf "$room"' EXIT

check() {  # check NAME COMMAND...: the command must succeed
    local name=$1
    shift
    if "$@"; then
        passed=$((passed + 1))
        echo "ok      $name"
    else
        failed=$((failed + 1))
        echo "FAILED  $name"
        sed 's/^/        /' "$room/log" 2>/dev/null | tail -n 20
    fi
}

soon() {  # soon COMMAND...: waits up to 15 s for it to succeed
    local end=$((SECONDS + 15))
    while [ $SECONDS -le $end ]; do
        "$@" >/dev/null 2>&1 && return 0
        sleep 0.1
    done
    return 1
}

launch() {
    "$program" "$@" >"$room/log" 2>&1 &
    running=$!
}

screen=$(xwininfo -root | sed -nE 's/.*-geometry ([0-9]+x[0-9]+).*/\1/p')
is_shown() { [ -n "$1" ] && xwininfo -id "$1" | grep -q 'Map State: IsViewable'; }
panel() { xwininfo -root -tree | grep '"Quillaby Launcher"' | grep -oE '0x[0-9a-f]+' | head -n 1; }
panel_shown() { is_shown "$(panel)"; }
not() { ! "$@"; }
differing_pixels() { compare -metric AE "$room/$1.png" "$room/$2.png" null: 2>&1 | sed 's/[^0-9.e+].*//'; }
ended() { ! kill -0 "$1" 2>/dev/null; }
ends_well() { soon ended "$1" && wait "$1"; }

finish() {
    echo "$passed passed, $failed failed"
    [ "$failed" -eq 0 ]
}

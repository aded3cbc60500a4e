#!/usr/bin/env bash
# Installs the game from the build folder $1, starts it on the X display, types its way into the first stage and
# asks it to quit. It waits for the rooms that the game reports, never for a set time, so a slow machine only makes it longer.
set -euo pipefail

folder=$(mktemp -d)
log=$folder/console.txt
touch "$log"
export XDG_DATA_HOME=$folder SDL_VIDEODRIVER=x11 SDL_AUDIODRIVER=dummy
# The OpenGL driver is unloaded before the leak check, which then takes its memory for lost.
export ASAN_OPTIONS=${ASAN_OPTIONS:-}:detect_leaks=0

cmake --install "$1" --prefix "$folder/game" >"$folder/installed.txt"
cd /
"$folder/game/marrowfang" -debugoutput "$log" &
game=$!
trap 'kill -KILL $game 2>/dev/null || true; rm -rf "$folder"' EXIT

# Every wait goes through here, so none outlasts the game or the time limit.
still_waiting_for() {
    if ! kill -0 $game 2>/dev/null || ((SECONDS > 240)); then
        echo "The game did not reach $1." >&2
        exit 1
    fi
    sleep 0.1
}

# type_until ROOM [KEYS...]: repeats the keys until the game has entered the room.
type_until() {
    until grep -q "Entering room $1\$" "$log"; do
        for key in "${@:2}"; do
            xdotool key "$key"
            sleep 0.1
        done
        still_waiting_for "$1"
    done
}

type_until r_title
until xdotool search --onlyvisible --name Marrowfang windowfocus; do still_waiting_for "the screen"; done
type_until r_select Return
type_until r_cutscene k s Return
type_until r_stage00
xdotool keydown d keydown j sleep 3 keyup d keyup j

# With no window manager there is no close button; this signal makes the same request.
kill -TERM $game
wait $game

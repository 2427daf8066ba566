#!/usr/bin/env bash
# .ci/player.sh GOAL SECONDS COMMAND...: starts the game on a screen of its own and plays it like somebody who has never seen it, by
# looking for what shines and pressing it. The goal is "choice", the first thing that can be pressed, or "turn", the first turn of the
# first lesson. An error that the game tells, no window and a goal that isn't reached in time fail. Whatever happens, the game is ended.
set -uo pipefail
goal=$1 limit=$2
shift 2
work=$(mktemp -d)
trap 'kill $game $screen 2>/dev/null; rm -rf "$work"' EXIT
game='' screen=''

mkfifo "$work/number"
Xvfb -displayfd 3 -screen 0 1366x768x24 -nolisten tcp 3>"$work/number" 2>/dev/null &
screen=$!
read -r number <"$work/number"
export DISPLAY=:$number
XDG_DATA_HOME=$work/data DBUS_SESSION_BUS_ADDRESS='' "$@" >"$work/told" 2>&1 &
game=$!

# The places below are measured in the window's 1366 by 768 points: a dot on the gold of each button, and where it is pressed. Who moves a
# button measures it anew in the picture that ZEP_PICTURES=FOLDER leaves when the goal isn't reached.
see() { import -silent -window root -depth 8 "rgb:$work/screen" 2>/dev/null; }
# shines X Y [COLOUR]: buttons that want to be pressed are golden.
shines() { [ "$(od -An -tx1 -j $((($2 * 1366 + $1) * 3)) -N 3 "$work/screen" | tr -d ' ')" = "${3:-f2b84b}" ]; }
press() { xdotool mousemove "$1" "$2" click 1 sleep 0.3 mousemove 1360 400; }

fail() {
  echo "The game was started, but $1. It told:" >&2
  tail -n 40 "$work/told" >&2
  if [ -n "${ZEP_PICTURES:-}" ]; then import -window root "$ZEP_PICTURES/player.png"; fi
  exit 1
}

ended=''
for ((start = SECONDS; SECONDS - start < limit; )); do
  sleep 1
  kill -0 $game 2>/dev/null || fail "it has ended by itself"
  if grep -qE '^[0-9:.]+ (ERROR|EXCEPTION|ASSERT)' "$work/told"; then fail "something went wrong"; fi
  see || continue
  if [ -n "$ended" ]; then
    shines 1165 670 && continue # the rival's turn hasn't begun
    echo "The game plays its first turn after $((SECONDS - start)) seconds."
    exit 0
  elif shines 330 553 && shines 590 553; then # play as a guest
    if [ "$goal" = choice ]; then
      echo "The game shows its first choice after $((SECONDS - start)) seconds."
      exit 0
    fi
    press 455 553
  elif shines 683 308 141230 && shines 683 400 f4e6c8; then # a name is wanted
    xdotool mousemove 683 308 click 1 type --delay 100 Tester
    xdotool key Return sleep 2
  elif shines 1165 670; then # end of the turn
    press 1242 670
    ended=yes
  elif shines 935 688 && shines 967 688; then # somebody speaks
    press 951 688
  elif shines 560 702; then # ready
    press 682 702
  elif shines 560 648; then # the mission is understood
    press 682 648
  elif shines 885 650; then # so is the card
    press 901 650
  elif shines 441 288; then # and what it does
    press 451 288
  elif shines 700 722 723843; then # the first card of the hand
    xdotool mousemove 750 680 sleep 0.5 mousedown 1 sleep 0.3 mousemove 600 550 sleep 0.3 mousemove 340 400 sleep 0.3 mousemove 328 397 sleep 0.5 mouseup 1
  fi
done
fail "after $limit seconds the goal '$goal' is not reached"

#!/bin/bash
# Includes point downwards only. The linker would not mind, so this looks: a folder may include those of its own step and
# of the steps before it.
cd "$(dirname "$0")/.."
steps=(
  "engine"
  "core"
  "ui storage config net assets items"
  "economy progress sdk analytics"
  "launch lobby"
  "social"
  "settings devtools"
  "modes decoration"
  "liveops daily pvp minigames"
  "app"
)
declare -A step
for i in "${!steps[@]}"; do for folder in ${steps[i]}; do step[$folder]=$i; done; done
bad=$(grep -rnoE '^#include "[a-z_]+/' src --include='*.h' --include='*.cpp' | sed -E 's/^src\///; s/#include "//; s/\/$//' |
  while IFS=: read -r file line to; do
    from=${file%%/*}
    [ -z "${step[$from]}" ] && echo "src/$file: the house has no folder $from" && continue
    [ -z "${step[$to]}" ] && echo "src/$file:$line: the house has no folder $to" && continue
    [ "${step[$to]}" -gt "${step[$from]}" ] && echo "src/$file:$line: $from must not know $to"
  done)
# Nor does it mind two types of one name, of which one then reads the other's fields.
twice=$(find src -name '*.h' -o -name '*.cpp' | xargs awk '
  FNR == 1 { depth = 0 }
  /^namespace.*\{[^}]*$/ { inside[++depth] = $2 == "{" ? FILENAME : $2; next }
  /^}.*namespace/ { if (depth) --depth; next }
  /^(struct|class) [A-Za-z0-9_]+( |$)[^;]*\{/ {
    name = $2
    for (i = 1; i <= depth; ++i) name = inside[i] "::" name
    if (name in at && at[name] != FILENAME) print FILENAME ": " $2 " is also a type of " at[name]
    at[name] = FILENAME
  }')
# Nor would the tests' build: players' have no developers' options, and wouldn't link.
cheats=$(grep -rl 'AddDebugOptions(' src --include='*.cpp' | grep -vE '/debug_options\.cpp$|^src/devtools/' |
  xargs -r grep -L 'ifdef GAME_DEVTOOLS' | sed 's/$/: developers'"'"' options outside of #ifdef GAME_DEVTOOLS/')
# Nor does anything complain when a hook stays silent because nobody fills it.
hooks=$(find src -name '*.h' | xargs awk '
  /^(struct|class) [A-Za-z0-9_]+/ { name = $2 }
  /^ +static inline .*\(\*[A-Za-z]+\)\(.*= nullptr;/ && !/ none: / { match($0, /\(\*[A-Za-z]+/); print name "::" substr($0, RSTART + 2, RLENGTH - 2) }')
silent=$(for hook in $hooks; do grep -rqE "$hook =( |$)" src --include='*.cpp' || echo "$hook: nobody fills it"; done)
# Nor when an event has neither a sender nor a listener any more: its name belongs to reserved.h.
events=$(find src/core/events -name '*.h' ! -name reserved.h | xargs sed -nE 's/^(inline constexpr char|struct) ([A-Za-z0-9_]+)(\[\]| : GameEvent).*/\2/p')
lost=$(find src -name '*.h' -o -name '*.cpp' | grep -v '^src/core/events/' | xargs awk -v events="$events" '
  BEGIN { count = split(events, list, "\n"); for (i = 1; i <= count; ++i) wanted[list[i]] }
  { while (match($0, /[A-Za-z_][A-Za-z0-9_]*/)) {
      delete wanted[substr($0, RSTART, RLENGTH)]; $0 = substr($0, RSTART + RLENGTH) } }
  END { for (name in wanted) print "src/core/events: nobody raises or hears " name }')
[ -z "$bad$twice$cheats$silent$lost" ] && exit 0
echo "$bad$twice$cheats$silent$lost"
exit 1

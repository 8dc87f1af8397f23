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
# Nor when an event has neither a sender nor a listener: its name belongs to reserved.h. One that is named at a single
# place lacks one of them, and tells why: "// alone: …". Those of told.h have a sender only.
declared=$(find src/core/events -name '*.h' ! -name reserved.h | xargs grep -hE '^(inline constexpr char|struct) [A-Za-z0-9_]+(\[\]| : GameEvent)')
events=$(sed -E 's/^(inline constexpr char|struct) ([A-Za-z0-9_]+).*/\2/' <<<"$declared")
alone=$(grep '// alone: ' <<<"$declared" | cat - src/core/events/told.h | grep -E '^(inline|struct)' | sed -E 's/^(inline constexpr char|struct) ([A-Za-z0-9_]+).*/\2/')
lost=$(find src -name '*.h' -o -name '*.cpp' | grep -v '^src/core/events/' | xargs awk -v events="$events" -v alone="$alone" '
  BEGIN { count = split(events, list, "\n"); for (i = 1; i <= count; ++i) named[list[i]] = 0
          count = split(alone, list, "\n"); for (i = 1; i <= count; ++i) single[list[i]] }
  { while (match($0, /[A-Za-z_][A-Za-z0-9_]*/)) {
      word = substr($0, RSTART, RLENGTH); if (word in named) ++named[word]; $0 = substr($0, RSTART + RLENGTH) } }
  END { for (name in named)
          if (!named[name]) print "src/core/events: nobody raises or hears " name
          else if (named[name] == 1 && !(name in single)) print "src/core/events: only one side names " name }')
# Nor when a window is opened by a name that no class has.
views=$(grep -rhoE 'GAME_VIEW\([A-Za-z0-9_]+' src --include='*.cpp' | sed 's/.*(//')
nowhere=$(grep -rhoE 'Instance\(\)->Open\("[A-Za-z0-9_]+' src --include='*.cpp' | sed 's/.*"//' | sort -u |
  grep -vxF "$views" | sed 's/$/: there is no such window/')
# Nor when somebody fills a column of a table that no code reads. Comments are for whoever edits the table.
columns=$(grep -hoE '^  +[A-Za-z_:<>0-9, ]+ [A-Za-z_0-9]+( = [^;]*|\{[^;]*\})?;' src/config/rows/*.h src/config/hub/modules/*.h |
  sed -E 's/( = .*|\{.*|;)$//; s/.* //' | sort -u)
read=$(find src -name '*.h' -o -name '*.cpp' | xargs grep -ohE '(\.|->|::)[A-Za-z_][A-Za-z_0-9]*' | sed -E 's/^(\.|->|::)//' | sort -u)
filled=$(find content/Configs server/calendar -name '*.json' |
  xargs grep -ohE '"[A-Za-z_0-9]+": ?("[^"]|-?[1-9]|0\.0*[1-9]|true|\[ ?[^] ])' | sed -E 's/^"([^"]*)".*/\1/' | sort -u)
unread=$(comm -12 <(comm -13 <(echo "$read") <(echo "$columns")) <(echo "$filled") | grep -vx comment |
  sed 's/$/: a column that is filled, and read by nobody/')
faults=$(printf '%s\n' "$bad" "$twice" "$cheats" "$silent" "$lost" "$nowhere" "$unread" | grep .)
[ -z "$faults" ] && exit 0
echo "$faults"
exit 1

#!/bin/bash
# What neither compiler nor linker minds, but the house does. Each check prints its faults, a line for each.
cd "$(dirname "$0")/.."
export LC_ALL=C  # a Turkish a-z lacks the i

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

sources() { find src -name '*.h' -o -name '*.cpp'; }

# A folder may include those of its own step and of the steps before it.
includes_point_downwards() {
  local -A step
  local i folder file line to from
  for i in "${!steps[@]}"; do for folder in ${steps[i]}; do step[$folder]=$i; done; done
  grep -rnoE '^#include "[a-z_]+/' src --include='*.h' --include='*.cpp' | sed -E 's/^src\///; s/#include "//; s/\/$//' |
    while IFS=: read -r file line to; do
      from=${file%%/*}
      [ -z "${step[$from]}" ] && echo "src/$file: the house has no folder $from" && continue
      [ -z "${step[$to]}" ] && echo "src/$file:$line: the house has no folder $to" && continue
      [ "${step[$to]}" -gt "${step[$from]}" ] && echo "src/$file:$line: $from must not know $to"
    done
}

# What lies in a reserved/ is ready for features to come. One that uses it moves it out.
reserved_is_unused() {
  grep -rnE '^#include "[a-z_/]+/reserved/' src --include='*.h' --include='*.cpp' | grep -vE '^src/[a-z_/]+/reserved/' |
    sed -E 's/^([^:]+:[0-9]+):#include "(.*)"/\1: \2 is used now, so it belongs beside that folder/'
}

# Of two types of one name, one would read the other's fields.
types_are_one_of_a_name() {
  sources | xargs awk '
    FNR == 1 { depth = 0 }
    /^namespace.*\{[^}]*$/ { inside[++depth] = $2 == "{" ? FILENAME : $2; next }
    /^}.*namespace/ { if (depth) --depth; next }
    /^(struct|class) [A-Za-z0-9_]+( |$)[^;]*\{/ {
      name = $2
      for (i = 1; i <= depth; ++i) name = inside[i] "::" name
      if (name in at && at[name] != FILENAME) print FILENAME ": " $2 " is also a type of " at[name]
      at[name] = FILENAME
    }'
}

# Players' builds have no developers' options, and wouldn't link; the tests' would.
options_are_developers() {
  grep -rl 'AddDebugOptions(' src --include='*.cpp' | grep -vE '/debug_options\.cpp$|^src/devtools/' |
    xargs -r grep -L 'ifdef GAME_DEVTOOLS' | sed 's/$/: developers'"'"' options outside of #ifdef GAME_DEVTOOLS/'
}

# One that nobody fills stays silent.
hooks_are_filled() {
  local hook
  for hook in $(find src -name '*.h' | xargs awk '
    /^(struct|class) [A-Za-z0-9_]+/ { name = $2 }
    /^ +static inline .*\(\*[A-Za-z]+\)\(.*= nullptr;/ && !/ none: / { match($0, /\(\*[A-Za-z]+/); print name "::" substr($0, RSTART + 2, RLENGTH - 2) }'); do
    grep -rqE "$hook =( |$)" src --include='*.cpp' || echo "$hook: nobody fills it"
  done
}

# The name of an event without sender and listener belongs to reserved.h. One that is named at a single place lacks one of
# them, and tells why: "// alone: …". Those of told.h have a sender only.
events_are_sent_and_heard() {
  local declared events alone name='s/^(inline constexpr char|struct) ([A-Za-z0-9_]+).*/\2/'
  declared=$(find src/core/events -name '*.h' ! -name reserved.h | xargs grep -hE '^(inline constexpr char|struct) [A-Za-z0-9_]+(\[\]| : GameEvent)')
  events=$(sed -E "$name" <<<"$declared")
  alone=$(grep '// alone: ' <<<"$declared" | cat - src/core/events/told.h | grep -E '^(inline|struct)' | sed -E "$name")
  sources | grep -v '^src/core/events/' | xargs awk -v events="$events" -v alone="$alone" '
    BEGIN { count = split(events, list, "\n"); for (i = 1; i <= count; ++i) named[list[i]] = 0
            count = split(alone, list, "\n"); for (i = 1; i <= count; ++i) single[list[i]] }
    { while (match($0, /[A-Za-z_][A-Za-z0-9_]*/)) {
        word = substr($0, RSTART, RLENGTH); if (word in named) ++named[word]; $0 = substr($0, RSTART + RLENGTH) } }
    END { for (name in named)
            if (!named[name]) print "src/core/events: nobody raises or hears " name
            else if (named[name] == 1 && !(name in single)) print "src/core/events: only one side names " name }'
}

windows_have_a_class() {
  grep -rhoE 'Instance\(\)->Open\("[A-Za-z0-9_]+' src --include='*.cpp' | sed 's/.*"//' | sort -u |
    grep -vxFf <(grep -rhoE 'GAME_VIEW\([A-Za-z0-9_]+' src --include='*.cpp' | sed 's/.*(//') |
    sed 's/$/: there is no such window/'
}

# Comments are for whoever edits the table.
columns_are_read() {
  local columns read filled
  columns=$(grep -hoE '^  +[A-Za-z_:<>0-9, ]+ [A-Za-z_0-9]+( = [^;]*|\{[^;]*\})?;' src/config/rows/*.h src/config/hub/modules/*.h |
    sed -E 's/( = .*|\{.*|;)$//; s/.* //' | sort -u)
  read=$(sources | xargs grep -ohE '(\.|->|::)[A-Za-z_][A-Za-z_0-9]*' | sed -E 's/^(\.|->|::)//' | sort -u)
  filled=$(find content/Configs server/calendar -name '*.json' |
    xargs grep -ohE '"[A-Za-z_0-9]+": ?("[^"]|-?[1-9]|0\.0*[1-9]|true|\[ ?[^] ])' | sed -E 's/^"([^"]*)".*/\1/' | sort -u)
  comm -12 <(comm -13 <(echo "$read") <(echo "$columns")) <(echo "$filled") | grep -vx comment |
    sed 's/$/: a column that is filled, and read by nobody/'
}

faults=$(for check in includes_point_downwards reserved_is_unused types_are_one_of_a_name options_are_developers \
  hooks_are_filled events_are_sent_and_heard windows_have_a_class columns_are_read; do $check; done)
[ -z "$faults" ] && exit 0
echo "$faults"
exit 1

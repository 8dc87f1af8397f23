#!/bin/bash
# Checks the rules of this code base that neither the compiler nor the linker checks. Each check prints one line for
# each fault.
cd "$(dirname "$0")/.."
export LC_ALL=C  # in Turkish, a-z doesn't include the i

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

# A folder may include only folders of its own step and of earlier ones.
includes_point_downwards() {
  local -A step
  local i folder file line to from
  for i in "${!steps[@]}"; do for folder in ${steps[i]}; do step[$folder]=$i; done; done
  grep -rnoE '^#include "[a-z_]+/' src --include='*.h' --include='*.cpp' | sed -E 's/^src\///; s/#include "//; s/\/$//' |
    while IFS=: read -r file line to; do
      from=${file%%/*}
      [ -z "${step[$from]}" ] && echo "src/$file: the folder $from is missing from steps in tools/check_house.sh" && continue
      [ -z "${step[$to]}" ] && echo "src/$file:$line: the folder $to is missing from steps in tools/check_house.sh" && continue
      [ "${step[$to]}" -gt "${step[$from]}" ] && echo "src/$file:$line: $from must not include $to"
    done
}

# A reserved/ folder contains code for future features. A feature that uses such code has to move it out.
reserved_is_unused() {
  grep -rnE '^#include "[a-z_/]+/reserved/' src --include='*.h' --include='*.cpp' | grep -vE '^src/[a-z_/]+/reserved/' |
    sed -E 's/^([^:]+:[0-9]+):#include "(.*)"/\1: \2 is in use now, so move it out of reserved\//'
}

# Code that no feature includes belongs in a reserved/ folder, unless it registers itself.
unused_is_reserved() {
  local header
  for header in $(comm -23 <(find src -name '*.h' ! -path '*/reserved*' | sort) \
    <(grep -roE '^#include "[a-z0-9_/]+' src tools | grep -v '/reserved/.*:' |
      awk -F ':#include "' '$1 != "src/" $2 ".cpp" { print "src/" $2 ".h" }' | sort -u)); do
    grep -qsE '^GAME_| = (Add|Join|Register)[A-Z]' "${header%.h}.cpp" ||
      echo "$header: nothing uses it, so move it into a reserved/ folder"
  done
}

# If two types had the same name, one would read the fields of the other.
types_are_one_of_a_name() {
  sources | xargs awk '
    FNR == 1 { depth = 0 }
    /^namespace.*\{[^}]*$/ { inside[++depth] = $2 == "{" ? FILENAME : $2; next }
    /^}.*namespace/ { if (depth) --depth; next }
    /^(struct|class) [A-Za-z0-9_]+( |$)[^;]*\{/ {
      name = $2
      for (i = 1; i <= depth; ++i) name = inside[i] "::" name
      if (name in at && at[name] != FILENAME) print FILENAME ": " $2 " is also defined in " at[name]
      at[name] = FILENAME
    }'
}

# Developers' options must be left out of players' builds, which couldn't be linked with them. The tests wouldn't
# notice.
options_are_developers() {
  grep -rl 'AddDebugOptions(' src --include='*.cpp' | grep -vE '/debug_options\.cpp$|^src/devtools/' |
    xargs -r grep -L 'ifdef GAME_DEVTOOLS' | sed 's/$/: AddDebugOptions must be inside #ifdef GAME_DEVTOOLS/'
}

# Hooks are static function pointers. Each must be set somewhere, because an unset one silently does nothing. A comment
# "null: …" excuses those that may stay unset.
hooks_are_filled() {
  local hook
  for hook in $(find src -name '*.h' | xargs awk '
    /^(struct|class) [A-Za-z0-9_]+/ { name = $2 }
    /^ +static inline .*\(\*[A-Za-z]+\)\(.*= nullptr;/ && !/ null: / { match($0, /\(\*[A-Za-z]+/); print name "::" substr($0, RSTART + 2, RLENGTH - 2) }'); do
    grep -rqE "$hook =( |$)" src --include='*.cpp' || echo "$hook: this hook is never set"
  done
}

# An event without a sender and a listener belongs in reserved.h. If an event is named in only one place, one of the two
# is missing, and a comment "// alone: …" must say why. Those in told.h have only a sender.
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
            if (!named[name]) print "src/core/events: " name " has no sender and no listener"
            else if (named[name] == 1 && !(name in single)) print "src/core/events: " name " has no sender or no listener" }'
}

windows_have_a_class() {
  grep -rhoE 'Instance\(\)->Open\("[A-Za-z0-9_]+' src --include='*.cpp' | sed 's/.*"//' | sort -u |
    grep -vxFf <(grep -rhoE 'GAME_VIEW\([A-Za-z0-9_]+' src --include='*.cpp' | sed 's/.*(//') |
    sed 's/$/: no window class has this name/'
}

# The column "comment" is only for people who edit the table.
columns_are_read() {
  local columns read filled
  columns=$(grep -hoE '^  +[A-Za-z_:<>0-9, ]+ [A-Za-z_0-9]+( = [^;]*|\{[^;]*\})?;' src/config/rows/*.h src/config/hub/modules/*.h |
    sed -E 's/( = .*|\{.*|;)$//; s/.* //' | sort -u)
  read=$(sources | xargs grep -ohE '(\.|->|::)[A-Za-z_][A-Za-z_0-9]*' | sed -E 's/^(\.|->|::)//' | sort -u)
  filled=$(find content/Configs server/calendar -name '*.json' |
    xargs grep -ohE '"[A-Za-z_0-9]+": ?("[^"]|-?[1-9]|0\.0*[1-9]|true|\[ ?[^] ])' | sed -E 's/^"([^"]*)".*/\1/' | sort -u)
  comm -12 <(comm -13 <(echo "$read") <(echo "$columns")) <(echo "$filled") | grep -vx comment |
    sed 's/$/: this column has values, but the code never reads it/'
}

# Variables and fields are named likeThis, and private ones likeThis_. What grep finds here can't be a library's name.
members_are_named_alike() {
  grep -rnoE '^[^"/]*\b[a-z][A-Za-z0-9]*(_[A-Za-z0-9]+)+_\b' src tests tools --include='*.h' --include='*.cpp' |
    sed -E 's/^([^:]+:[0-9]+):.*\b([A-Za-z0-9_]+_)$/\1: write \2 likeThis_/'
}

# Each clang-format prints through a grep of its own, because their lines would mix.
layout_is_clang_formats() {
  find src tests tools -name '*.h' -o -name '*.cpp' |
    xargs -P "$(nproc)" -n 50 sh -c 'clang-format-19 --dry-run -Werror "$@" 2>&1 | grep -oE "^[^:]+:[0-9]+:[0-9]+: error"' sh |
    cut -d: -f1 | sort -u | sed 's/$/: run clang-format-19 -i on it/'
}

faults=$(for check in includes_point_downwards reserved_is_unused unused_is_reserved types_are_one_of_a_name \
  options_are_developers hooks_are_filled events_are_sent_and_heard windows_have_a_class columns_are_read \
  members_are_named_alike layout_is_clang_formats; do $check; done)
[ -z "$faults" ] && exit 0
echo "$faults"
exit 1

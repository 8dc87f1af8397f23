# Sourced by ./play and ./test. Installs missing packages of tools/packages.txt and those of the server, and builds.

install_packages() {
  local missing
  missing=$(LC_ALL=C comm -23 <(LC_ALL=C sort -u tools/packages.txt) \
    <(dpkg-query -W -f='${db:Status-Status} ${Package}\n' | sed -n 's/^installed //p' | LC_ALL=C sort -u))
  command -v node >/dev/null || missing="$missing nodejs"
  command -v npm >/dev/null || missing="$missing npm"
  missing=$(echo $missing)
  [ -z "$missing" ] && return
  echo "Installing: $missing"
  local root=
  [ "$(id -u)" = 0 ] || root=sudo
  # While the system is updating itself, its packages are locked. Only `install` can wait for that, so `update` is
  # repeated.
  local said tries=0
  until said=$(LC_ALL=C $root apt-get update -qq 2>&1); do
    [[ $said == *"Could not get lock"* ]] && [ $((tries += 1)) -le 120 ] || { echo "$said"; return 1; }
    [ $tries = 1 ] && echo "Waiting until the system has finished its own update."
    sleep 5
  done
  DEBIAN_FRONTEND=noninteractive $root apt-get -o DPkg::Lock::Timeout=600 install -y -qq --no-install-recommends $missing
}

# The copy of the lock file tells whether the installed packages are up to date.
install_server() {
  [ -f server/package-lock.json ] || return 0
  cmp -s server/package-lock.json server/node_modules/.installed && return
  (cd server && npm ci --no-audit --no-fund --loglevel=error) || return 1
  cp server/package-lock.json server/node_modules/.installed
}

# build PRESET TARGET...: on a terminal, shows the progress. Otherwise prints only what went wrong.
build() {
  local preset=$1 log=build/$1.log
  shift
  mkdir -p build
  [ -f "build/$preset/build.ninja" ] || cmake --preset "$preset" >"$log" 2>&1 || { cat "$log"; exit 1; }
  if [ -t 1 ]; then
    cmake --build --preset "$preset" ${1:+--target "$@"}
  elif ! cmake --build --preset "$preset" ${1:+--target "$@"} >"$log" 2>&1; then
    grep -v '^\[' "$log" | head -60
    echo "The full output is in $log"
    exit 1
  fi
}

# What ./run and ./test have in common: packages and builds. Sourced by them.

fail() {
  echo "$*" >&2
  exit 1
}

# missing_packages program|all: what packages.txt lists and neither is installed nor provided by
# another package; for the program only what stands above the comment there.
missing_packages() {
  local installed comment=d
  [ "$1" = all ] || comment=Q
  installed=$(dpkg-query -W -f='${db:Status-Status} ${Package}, ${Provides}\n' |
    sed -n 's/^installed //; T; s/ ([^)]*)//g; s/, */\n/gp')
  {
    sed "/^#/$comment" packages.txt
    apt-cache pkgnames qt6-svg-plugins  # with Debian 12's Qt it isn't a package of its own
  } | grep -vxF "$installed" | tr '\n' ' ' || true
}

# install_packages program|all: installs what is missing.
install_packages() {
  local missing
  command -v dpkg-query >/dev/null || return 0
  missing=$(missing_packages "$1")
  [ -n "$missing" ] || return 0

  local as_root=()
  if [ "$(id -u)" != 0 ]; then
    command -v sudo >/dev/null || fail "Packages are missing; as root: apt-get install $missing"
    as_root=(sudo)
  fi
  echo "Installing: $missing"
  export DEBIAN_FRONTEND=noninteractive
  "${as_root[@]}" apt-get -qq update && missing=$(missing_packages "$1") &&
    "${as_root[@]}" apt-get -qq -y --no-install-recommends install $missing >/dev/null ||
    fail "These packages can't be installed here: $missing"
}

# build <preset> [<target> ...]: builds what has changed since the last time.
build() {
  local preset=$1
  shift
  if [ ! -f "build/$preset/build.ninja" ] || [ CMakePresets.json -nt "build/$preset/CMakeCache.txt" ]; then
    local log
    log=$(cmake --preset "$preset" 2>&1) || fail "$log" $'\n'"The build can't be set up."
  fi
  cmake --build --preset "$preset" ${1:+--target "$@"} || fail "The build failed."
}

# What ./run and ./test have in common: packages and builds. Sourced by them.

fail() {
  echo "$*" >&2
  exit 1
}

# install_packages program|all: installs what packages.txt lists and the machine lacks; for the
# program only what stands above the comment there.
install_packages() {
  local installed missing comment=d
  [ "$1" = all ] || comment=Q
  command -v dpkg-query >/dev/null || return 0
  installed=$(dpkg-query -W -f='${db:Status-Status} ${Package}\n' | sed -n 's/^installed //p')
  missing=$(sed "/^#/$comment" packages.txt | grep -vxF "$installed" | tr '\n' ' ' || true)
  [ -n "$missing" ] || return 0

  local as_root=()
  if [ "$(id -u)" != 0 ]; then
    command -v sudo >/dev/null || fail "Packages are missing; as root: apt-get install $missing"
    as_root=(sudo)
  fi
  echo "Installing: $missing"
  export DEBIAN_FRONTEND=noninteractive
  "${as_root[@]}" apt-get -qq update &&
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

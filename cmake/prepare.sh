# What ./run and ./test have in common: packages and builds. Sourced by them.

fail() {
  echo "$*" >&2
  exit 1
}

# list_installed_packages: those that are installed, and what they provide under other names.
list_installed_packages() {
  dpkg-query -W -f='${db:Status-Status} ${Package}, ${Provides}\n' |
    sed -n 's/^installed //; T; s/ ([^)]*)//g; s/, */\n/gp'
}

# missing_packages program|all: what packages.txt lists and isn't installed; for the program only
# what stands above the comment there.
missing_packages() {
  local comment=d
  [ "$1" = all ] || comment=Q
  {
    sed "/^#/$comment" packages.txt
    # Since Qt 6.7 these are a package of their own, which older systems don't know.
    compgen -G '/usr/lib/*/qt6/plugins/iconengines/libqsvgicon.so' >/dev/null ||
      apt-cache --all-names pkgnames qt6-svg-plugins
  } | grep -vxFf <(list_installed_packages) | tr '\n' ' ' || true
}

# install_packages program|all: installs what is missing.
install_packages() {
  local missing
  command -v dpkg-query >/dev/null || return 0
  missing=$(missing_packages "$1")
  [ -n "$missing" ] || return 0

  local as_root=(env DEBIAN_FRONTEND=noninteractive)
  if [ "$(id -u)" != 0 ]; then
    command -v sudo >/dev/null || fail "Packages are missing; as root: apt-get install $missing"
    as_root=(sudo "${as_root[@]}")
  fi
  echo "Installing: $missing"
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

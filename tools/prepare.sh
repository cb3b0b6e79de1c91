# Read by ./play and ./check, which stand in the root folder: installs what is missing, configures, builds.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."

# install_packages [MORE...]: what tools/packages.txt names, and these.
install_packages() {
  if ! command -v dpkg-query >/dev/null; then
    echo "This is no Debian: if anything is missing, install what tools/packages.txt names${1:+, and $*}."
    return
  fi
  local wanted installed missing
  wanted=$( (sed 's/#.*//' tools/packages.txt; echo "$@") | tr -s ' \t' '\n' | sed '/^$/d' | sort -u)
  installed=$(dpkg-query -W -f='${db:Status-Status} ${Package}\n' | sed -n 's/^installed //p' | sort -u)
  missing=$(comm -23 <(echo "$wanted") <(echo "$installed") | xargs)
  [ -n "$missing" ] || return 0

  echo "Installing from Debian: $missing"
  local root=()
  if [ "$(id -u)" != 0 ]; then
    root=(sudo)
    if ! command -v sudo >/dev/null || ! sudo true; then
      echo "Please install them as root and start again: apt-get install $missing"
      exit 1
    fi
  fi
  "${root[@]}" apt-get update -qq
  # shellcheck disable=SC2086  # one argument for each package
  "${root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends $missing </dev/null
}

configure() {
  local old cache
  # That line comes once CMakeLists.txt has accepted the compiler: until then there is nothing to keep.
  if ! grep -q '^fmt_DIR:' build/CMakeCache.txt 2>/dev/null; then
    cmake --fresh --preset dev -DCMAKE_UNITY_BUILD=ON >/dev/null
    return
  fi
  old=$(sed -n 's/^CMAKE_HOME_DIRECTORY:[^=]*=//p' build/CMakeCache.txt)
  if [ "$old" != "$PWD" ]; then  # moved, or copied with what was built: all settings stay, but for this name
    cache=$(grep -v '^CMAKE_HOME_DIRECTORY:' build/CMakeCache.txt)
    printf '%s\n' "${cache//"=$old/"/"=$PWD/"}" "CMAKE_HOME_DIRECTORY:INTERNAL=$PWD" >build/CMakeCache.txt
  fi
  cmake -S . -B build >/dev/null
}

# build [TARGET...]: everything without a target. A first build compiles several sources at once, which is half the
# work; whoever goes on working compiles each alone from then on ("cmake --preset dev").
build() {
  configure
  cmake --build build ${1:+--target "$@"} && return
  grep -q '^CMAKE_UNITY_BUILD:.*=ON' build/CMakeCache.txt || return 1
  local errors clash batch sources
  errors=$(cmake --build build ${1:+--target "$@"} 2>&1) && return  # only to have its words
  clash=$(grep -m1 'error: ' <<<"$errors" || true)
  # Names of two sources may have met. Where none were compiled as one, or one of them fails alone as well, it is a
  # mistake like any other; after a forgotten brace the compiler complains about the next source.
  batch=$(sed '/error: /q' <<<"$errors" | grep -o '[^ ]*/unity_[a-z0-9]*_cxx\.cxx:' | tail -n 1) || return 1
  mapfile -t sources < <(sed -n 's/^#include "\(.*\)"$/\1^/p' "build/${batch%:}")
  # Also after Ctrl+C, however often.
  trap "trap '' INT; sed -i '/^CMAKE_UNITY_BUILD:/s/OFF/ON/' build/CMakeCache.txt" EXIT
  cmake --preset dev >/dev/null
  ninja -C build "${sources[@]}" || return 1
  trap - EXIT
  echo "Once more, each source alone, as names of two have met."
  cmake --build build ${1:+--target "$@"}
  # The last line of ./check; ./play goes on as the game, and says nothing.
  clashed="Everything was built twice, as these sources can't be compiled as one. Please rename: ${clash//"$PWD/"/}"
  trap 'echo "$clashed"' EXIT
}

# For the scripts at the root: makes sure that the system has what a command needs.

# need dotnet PACKAGE...: the .NET SDK must be there; Debian packages that are missing are installed.
need() {
  local missing=() package
  shift
  if command -v dpkg-query >/dev/null && command -v apt-get >/dev/null; then
    for package in "$@"; do
      dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing+=("$package")
    done
    if [ ${#missing[@]} -gt 0 ]; then
      echo "Installing ${missing[*]} ..." >&2
      local rights=(env DEBIAN_FRONTEND=noninteractive) # nobody would see a package's question
      [ "$(id -u)" = 0 ] || rights=(sudo "${rights[@]}")
      if ! { "${rights[@]}" apt-get install -y -qq "${missing[@]}" || { "${rights[@]}" apt-get update -qq && "${rights[@]}" apt-get install -y -qq "${missing[@]}"; }; } >/dev/null 2>&1; then
        echo "These system packages are missing and could not be installed: ${missing[*]}. Trying without them ..." >&2
      fi
    fi
  fi
  if ! command -v dotnet >/dev/null; then
    echo "The .NET SDK 10 is missing: install it so that 'dotnet' can be called, then try again." >&2
    exit 1
  fi
}

# is_changed MARKER PATH...: whether anything below the paths is newer than the marker, or was never built.
is_changed() {
  [ ! -e "$1" ] || [ -n "$(find "${@:2}" -newer "$1" -print -quit)" ]
}

# update MARKER COMMAND PATH...: calls the command, a function, unless it has succeeded since anything below the paths was changed.
update() {
  local marker=$1 make=$2
  shift 2
  is_changed "$marker" "$@" || return 0
  # All scripts write to the same folders, so a second one waits. The build's servers live on, so they mustn't get hold of the lock.
  mkdir -p artifacts
  exec 9>artifacts/build.lock
  if command -v flock >/dev/null; then # only Linux is sure to have it
    flock -n 9 || { echo "The program is being built for another window; waiting ..." >&2; flock 9; }
  fi
  if is_changed "$marker" "$@"; then
    touch "$marker.begun" # what changes while it builds is built the next time
    "$make" 9>&-
    mv "$marker.begun" "$marker"
  fi
  exec 9>&-
}

# compile_ahead PROGRAM BUILT MARKER: takes a minute of one processor beside the program, after which that begins sooner. The next build puts
# plain assemblies back.
compile_ahead() {
  local program=$1 built=$2 marker=$3 made=artifacts/ahead/$1
  mkdir -p artifacts/ahead
  exec 8>"artifacts/ahead/$program.lock"
  if command -v flock >/dev/null; then flock -n 8 || return 0; fi # another window's start does it already
  touch "$marker.begun"
  rm -rf "$made"
  if nice -n 19 dotnet msbuild tools/Ahead/Ahead.csproj -restore -t:CompileAhead -p:Program="$program" -v:q -nologo 8>&-; then
    # Who builds meanwhile has newer ones. A program that runs keeps the files that it has opened.
    [ "$marker.begun" -nt "$built" ] && [ ! -e "$built.begun" ] || return 0
    mv -f "$made"/*.dll "artifacts/bin/$program/release/"
  fi
  # Where it fails, such as without a network, only the next build lets it try again.
  mv "$marker.begun" "$marker"
}

# show_progress COUNT: of a build's lines, tells on one line how many projects are done; whatever else it says is shown as it is.
show_progress() {
  local count=$1 done=0 line
  while IFS= read -r line; do
    if [[ "$line" == *" -> "* ]]; then
      done=$((done + 1))
      if [ -t 2 ]; then printf '\r%d of %d parts of the program ' "$done" "$count" >&2; fi
    else
      printf '%s\n' "$line" >&2
    fi
  done
  if [ -t 2 ] && [ "$done" -gt 0 ]; then echo >&2; fi
}

mkdir -p artifacts 2>/dev/null || true
if touch artifacts/now 2>/dev/null; then
  # What was built while the clock was ahead would pass for up to date for ever.
  [ -z "$(find artifacts -maxdepth 1 -name '*-is-built' -newer artifacts/now)" ] || rm -rf artifacts/*
  # What another system has built doesn't run here, where the folder is shared with it or was carried over.
  if [ "$(cat artifacts/system 2>/dev/null)" != "$(uname -sm)" ]; then
    rm -rf artifacts/bin artifacts/obj artifacts/ahead artifacts/*-is-* || true
    uname -sm >artifacts/system
  fi
fi

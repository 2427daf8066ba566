#!/usr/bin/env bash
# .ci/bare.sh ARCHIVE: starts the game that a player unpacks on a system that has only what any desktop has: a C library, OpenSSL, X
# and OpenGL, but no .NET, fonts or libraries of ours. Needs to be root.
set -euo pipefail
root=$(mktemp -d)
trap 'rm -rf "$root"' EXIT
mkdir -p "$root"/{proc,dev,tmp,etc,home/player,usr/share/X11}
tar -xzf "$1" -C "$root/home/player"

if [ "$(stat -c %s "$1")" -gt 200000000 ]; then echo "$1 is larger than 200 MB." >&2; exit 1; fi
if find "$root" -name '*.pdb' -o -name '*.cs' -o -name .build -o -name '*.xsd' | grep .; then echo "That is nothing for players." >&2; exit 1; fi

libraries=/usr/lib/x86_64-linux-gnu
wanted=("$libraries"/{libGL.so.1,libGLX_mesa.so.0,dri/swrast_dri.so,libX11.so.6,libXext.so.6,libXcursor.so.1,libXi.so.6,libXfixes.so.3,libXrandr.so.2,libXss.so.1,libstdc++.so.6,libgcc_s.so.1,libssl.so.3})
ldd "${wanted[@]}" "$root"/home/player/ZEP/zep | grep -o '/[^ :]*\.so[^ :]*' | cat - <(printf '%s\n' "${wanted[@]}") | sort -u | while read -r file; do
  mkdir -p "$root$(dirname "$file")"
  cp -L "$file" "$root$file"
done
cp -r /usr/share/X11/locale /usr/share/X11/xkb "$root/usr/share/X11"
echo "player:x:0:0::/home/player:/" >"$root/etc/passwd"
echo "127.0.0.1 localhost" >"$root/etc/hosts"

# The folders of the system are gone with this shell.
export root
exec 9>&1
"$(dirname "$0")/player.sh" turn 240 unshare -m bash -c '
  mount -t proc proc "$root/proc" && mount --rbind /dev "$root/dev" || exit 1
  exec env -i HOME=/home/player DISPLAY="$DISPLAY" "$(command -v chroot)" "$root" /home/player/ZEP/zep'

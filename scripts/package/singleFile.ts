import { createHash } from 'node:crypto';
import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { runTool } from './runTool.ts';

/**
 * Unpacks what follows it into the user's cache, once for each build: helpers outlive the app, and need its files. The
 * file announces itself as an AppImage does, and is updated like one.
 */
const header = (build: string, lines: number) => `#!/bin/sh
set -eu
self=$(readlink -f "$0")
cache="\${XDG_CACHE_HOME:-$HOME/.cache}/orvo-bot"
mkdir -p "$cache"
cache=$(readlink -f "$cache")
folder="$cache/${build}"
lack="Orvo Bot needs 250 MB of free space in $cache."

unpack() {
  part=$(mktemp -d "$cache/.part-XXXXXX") || return 1
  # The name stands for a whole build, also after a power cut.
  tail -n +${lines} "$self" | tar -xz -C "$part" 2>/dev/null && sync -f "$part" && try_node &&
    mv -T "$part" "$folder" && return 0
  rm -rf "$part"
  # Another start may have been faster.
  [ -e "$folder" ]
}

# Small desktops lack a library that it needs.
try_node() {
  said=$("$part/node" --version 2>&1) && return 0
  case $said in
    *libatomic.so*) lack="Orvo Bot needs the package libatomic1. Install it, then start again." ;;
    *) lack="Orvo Bot can't run here: $said" ;;
  esac
  return 1
}

is_running() { ls -l /proc/[0-9]*/exe 2>/dev/null | grep -qF " $1/"; }

if [ -e "$folder" ] || unpack; then
  find "$cache" -maxdepth 1 -name '.part-*' -mmin +60 -exec rm -rf {} + 2>/dev/null || :
  # Right after an update, a helper of the old build may still be at work.
  for old in "$cache"/*; do
    [ "$old" = "$folder" ] || is_running "$old" || rm -rf "$old" || :
  done
else
  # The file may be an update, and must not leave its user without the app.
  echo "$lack" >&2
  notify-send -- "Orvo Bot" "$lack" 2>/dev/null || :
  folder=$(ls -dt "$cache"/*/ 2>/dev/null | head -n 1)
  folder="\${folder%/}"
  [ -n "$folder" ] || exit 1
fi
export APPIMAGE="$self" APPDIR="$folder"
exec "$folder/orvo-bot" "$@"
`;

export function makeSingleFile(appFolder: string, target: string, version: string): string {
  const file = join(target, `Orvo-Bot-${version}-${process.arch}.run`);
  const archive = `${file}.part`;
  // Every system can unpack this kind.
  runTool('tar', '-czf', archive, '--owner=0', '--group=0', '-C', appFolder, '.');
  const packed = readFileSync(archive);
  rmSync(archive);
  const build = `${version}-${createHash('sha256').update(packed).digest('hex').slice(0, 12)}`;
  const lines = header(build, 0).split('\n').length;
  writeFileSync(file, Buffer.concat([Buffer.from(header(build, lines)), packed]), { mode: 0o755 });
  return file;
}

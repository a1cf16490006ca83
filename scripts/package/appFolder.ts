import { spawnSync } from 'node:child_process';
import { chmodSync, copyFileSync, cpSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import sharp from 'sharp';
import type { UpdateTrack } from '../../src/contracts/host/updateStatus.ts';
import { BROWSER_NAMES } from '../../src/desktop-runtime/chromium/browserProgram.ts';
import { HOST_ALLOCATOR } from '../../src/foundation/system/hostAllocator.ts';
import { buildApp } from '../build/buildApp.ts';
import { root } from '../build/root.ts';
import { licencesOf } from './licences.ts';
import { copyPackages, foldersOf, packagesNamedIn, readJson } from './runtimePackages.ts';

/** Runs from any place, and through any link. */
const STARTER = `#!/bin/sh
stop() {
  echo "$1" >&2
  notify-send -- "Orvo Bot" "$1" 2>/dev/null
  exit 1
}
[ "$(id -u)" != 0 ] || stop "Orvo Bot doesn't run as root. Start it as an ordinary user."
browser="\${TAMB_CHROMIUM:-}"
for name in ${BROWSER_NAMES.join(' ')}; do browser="\${browser:-$(command -v $name)}"; done
[ -n "$browser" ] || stop "Orvo Bot needs Chromium, which draws its window. Install that, then start again."
here=$(dirname "$(readlink -f "$0")")
# Meant for the user's own programs, these could keep ours from starting.
unset NODE_OPTIONS NODE_PATH
export TAMB_DESKTOP_ENTRY="\${TAMB_DESKTOP_ENTRY:-orvo-bot}"
export ${Object.entries(HOST_ALLOCATOR)
  .map(([name, value]) => `${name}=${value}`)
  .join(' ')}
exec "$here/node" --disable-warning=ExperimentalWarning "$here/app/host/boot.js" "$@"
`;

/** All that the app needs but the browser: its bundles, its Node, and the packages that can't be bundled. */
export async function makeAppFolder(
  folder: string,
  { version, track }: { version: string; track: UpdateTrack },
): Promise<void> {
  const built = await buildApp({ isPackaged: true });
  const app = join(folder, 'app');
  mkdirSync(app, { recursive: true });
  for (const part of ['host', 'pages']) cpSync(join(built, part), join(app, part), { recursive: true });
  copyPackages(foldersOf(packagesNamedIn(join(app, 'host'))), app);
  await sharp(join(root, 'src/renderer/platform/app-kit/icons/appIcon.svg'), { density: 300 })
    .resize(512)
    .png()
    .toFile(join(app, 'icon.png'));

  copyFileSync(process.execPath, join(folder, 'node'));
  // A fifth of the file serves debuggers only. Without `strip`, the package is larger by that much.
  spawnSync('strip', ['--strip-unneeded', join(folder, 'node')]);
  chmodSync(join(folder, 'node'), 0o755);
  writeFileSync(join(folder, 'orvo-bot'), STARTER, { mode: 0o755 });
  const description = { name: 'orvo-bot', version, updateTrack: track, builtAt: new Date().toISOString() };
  writeFileSync(join(folder, 'package.json'), JSON.stringify(description, null, 2));
  writeFileSync(
    join(folder, 'LICENCES.txt'),
    licencesOf(foldersOf(Object.keys(readJson(root).dependencies ?? {}))),
  );
}

import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { APP_NAME, isPackagedBuild } from '../../contracts/boot/app.ts';
import type { Facts } from '../../desktop-runtime/contract/facts.ts';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';

/** What this process knows of itself. The folder is the one in which the host's bundles lie. */
export function readFacts(hostFolder: string): Facts {
  const { platform, arch, execPath, argv, env } = process;
  const isWaylandOnly = !env.DISPLAY && Boolean(env.WAYLAND_DISPLAY);
  return {
    platform: platform === 'darwin' || platform === 'win32' ? platform : 'linux',
    arch,
    isPackaged: isPackagedBuild,
    appName: APP_NAME,
    appVersion: readVersion(join(hostFolder, '../..')),
    program: execPath,
    entryArgs: argv.slice(1, 2),
    argv: argv.slice(2),
    resourcesFolder: join(hostFolder, '..'),
    display: isWaylandOnly ? 'wayland' : 'x11',
    isArmTranslated: isArmTranslated(platform, arch),
  };
}

/** The app's own description lies above what the build has made. */
function readVersion(folder: string): string {
  const read = attemptSync(() => JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8')) as unknown);
  const description = read.ok && isUnknownRecord(read.value) ? read.value : {};
  return typeof description.version === 'string' ? description.version : '0.0.0';
}

/** Whether a newer Mac runs the build for older ones, by translating it. */
function isArmTranslated(
  platform: string,
  arch: string,
  run: (program: string, args: string[]) => string = (program, args) =>
    execFileSync(program, args, { encoding: 'utf8', stdio: 'pipe' }),
): boolean {
  if (platform !== 'darwin' || arch !== 'x64') return false;
  // Older systems don't know the setting.
  const answer = attemptSync(() => run('/usr/sbin/sysctl', ['-n', 'sysctl.proc_translated']));
  return answer.ok && answer.value.trim() === '1';
}

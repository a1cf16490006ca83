import { existsSync } from 'node:fs';
import { isAbsolute } from 'node:path';
import type { Facts } from '../../desktop-runtime/contract/facts.ts';

export type PackageFormat = 'deb' | 'rpm';

/** How the app came onto this computer, which decides how it is updated. */
export type LinuxInstallKind =
  | { kind: 'appimage'; appImagePath: string }
  | { kind: 'package-managed'; packageFormat: PackageFormat; hasPackageRepo: boolean }
  | { kind: 'unmanaged' };

/**
 * Where packages put the app, their list of its files, and the sources that tell the package manager of newer versions.
 */
const PACKAGE_FOLDER = '/opt/Orvo Bot/';
const DEB_FILE_LIST = '/var/lib/dpkg/info/orvo-bot.list';
const REPOSITORY_FILES = {
  deb: '/etc/apt/sources.list.d/orvo-bot.sources',
  rpm: '/etc/yum.repos.d/orvo-bot.repo',
} as const satisfies Record<PackageFormat, string>;

export interface InstallFacts {
  platform: Facts['platform'];
  /** As the AppImage's own starter announces them: the file, and the folder in which its content appears. */
  appImagePath: string | undefined;
  appImageFolder: string | undefined;
  executable: string;
  exists?(path: string): boolean;
}

/** Null on other systems. */
export function linuxInstallKindOf(facts: InstallFacts): LinuxInstallKind | null {
  const { platform, executable, exists = existsSync } = facts;
  if (platform !== 'linux') return null;
  const appImagePath = absolutePathOf(facts.appImagePath);
  const folder = absolutePathOf(facts.appImageFolder)?.replace(/\/+$/, '');
  // Programs that an AppImage starts inherit its variables, so the program has to lie inside as well.
  if (appImagePath && folder !== undefined && executable.startsWith(`${folder}/`))
    return { kind: 'appimage', appImagePath };
  if (!executable.startsWith(PACKAGE_FOLDER)) return { kind: 'unmanaged' };
  const packageFormat = exists(DEB_FILE_LIST) ? 'deb' : 'rpm';
  return { kind: 'package-managed', packageFormat, hasPackageRepo: exists(REPOSITORY_FILES[packageFormat]) };
}

/** The install kind of the running process. */
export const runningInstallKind = (
  { platform, program }: Pick<Facts, 'platform' | 'program'>,
  { APPIMAGE, APPDIR }: NodeJS.ProcessEnv = process.env,
): LinuxInstallKind | null =>
  linuxInstallKindOf({ platform, appImagePath: APPIMAGE, appImageFolder: APPDIR, executable: program });

function absolutePathOf(text: string | undefined): string | undefined {
  const path = text?.trim() ?? '';
  return isAbsolute(path) ? path : undefined;
}

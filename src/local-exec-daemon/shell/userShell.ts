import { existsSync } from 'node:fs';
import { userInfo } from 'node:os';
import { delimiter, isAbsolute, join, win32 } from 'node:path';
import { attemptSync } from '../../foundation/attemptSync.ts';

export type ShellKind = 'zsh' | 'zsh-light' | 'bash' | 'powershell' | 'other';

const KINDS_BY_NAME = new Map<string, ShellKind>([
  ['zsh', 'zsh'],
  ['zsh-light', 'zsh-light'],
  ['bash', 'bash'],
  ['pwsh', 'powershell'],
  ['powershell', 'powershell'],
]);

/** A hint is a shell's name or path. */
export const shellKindOf = (hint = ''): ShellKind =>
  KINDS_BY_NAME.get(
    win32
      .basename(hint)
      .toLowerCase()
      .replace(/\.exe$/, ''),
  ) ?? 'other';

export function detectUserShell(): string | undefined {
  if (process.platform === 'win32') return 'powershell';
  const user = attemptSync(() => userInfo());
  return process.env.SHELL || (user.ok && user.value.shell) || undefined;
}

const onPath = (name: string) =>
  (process.env.PATH ?? '')
    .split(delimiter)
    .filter((folder) => isAbsolute(folder))
    .map((folder) => join(folder, name));

const firstPresent = (hint: string | undefined, ...places: string[]) =>
  [...(hint && isAbsolute(hint) ? [hint] : []), ...places].find((place) => existsSync(place));

/** On Windows, the bash on the PATH may belong to another system, so only Git's counts. */
export const findBash = (hint: string | undefined): string | undefined =>
  process.platform === 'win32'
    ? firstPresent(hint, join(process.env.ProgramFiles ?? 'C:\\Program Files', 'Git\\bin\\bash.exe'))
    : firstPresent(hint, ...onPath('bash'), '/bin/bash');

export const findZsh = (hint: string | undefined): string =>
  firstPresent(hint, ...onPath('zsh')) ?? '/bin/zsh';

export const getPowerShellExecutable = (): string =>
  process.platform === 'win32'
    ? (firstPresent(undefined, ...onPath('pwsh.exe')) ??
      join(process.env.SystemRoot ?? 'C:\\Windows', 'System32\\WindowsPowerShell\\v1.0\\powershell.exe'))
    : (firstPresent(undefined, ...onPath('pwsh')) ?? '/usr/bin/pwsh');

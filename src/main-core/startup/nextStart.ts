import { accessSync, constants } from 'node:fs';
import type { Facts } from '../../desktop-runtime/contract/facts.ts';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { runningInstallKind } from '../environment/installKind.ts';

/**
 * The arguments for the next start. They leave out the link that the app was opened with, which has already been
 * followed.
 */
export const argumentsOfNextStart = ({ argv }: Pick<Facts, 'argv'>): string[] =>
  argv.filter((argument) => argument.startsWith('-'));

/**
 * An AppImage may hold a newer version by the time this one has quit. Without a program, the same build starts again.
 */
export function programOfNextStart(facts: Pick<Facts, 'platform' | 'program'>): { program?: string } {
  const install = runningInstallKind(facts);
  if (install?.kind !== 'appimage') return {};
  const { appImagePath: program } = install;
  return attemptSync(() => accessSync(program, constants.X_OK)).ok ? { program } : {};
}

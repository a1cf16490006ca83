import { accessSync, constants } from 'node:fs';
import type { Facts } from '../../desktop-runtime/contract/facts.ts';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { runningInstallKind } from '../environment/installKind.ts';

/** What the app tells its next start. A link that it was opened with has been followed, and isn't followed twice. */
export const argumentsOfNextStart = ({ argv }: Pick<Facts, 'argv'>): string[] =>
  argv.filter((argument) => argument.startsWith('-'));

/** An AppImage may hold a newer version once this one has quit. None starts the same build again. */
export function programOfNextStart(facts: Pick<Facts, 'platform' | 'program'>): { program?: string } {
  const install = runningInstallKind(facts);
  if (install?.kind !== 'appimage') return {};
  const { appImagePath: program } = install;
  return attemptSync(() => accessSync(program, constants.X_OK)).ok ? { program } : {};
}

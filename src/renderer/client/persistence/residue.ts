import { captureError } from '../../platform/errorReports.ts';
import type { HostCalls } from '../transport/hostCalls.ts';

/** What an older version kept in the page itself. It fills the gaps until the host has taken it over. */
export interface Residue {
  entries(): [key: string, text: string][];
  read(key: string): string | null;
  remove(key: string): void;
}

const OWN_KEY = /^(?:account|team|global)\//;

export const openResidue = (storage: Storage): Residue => ({
  entries: () =>
    Array.from({ length: storage.length }, (_, index) => storage.key(index))
      .filter((key) => key !== null && OWN_KEY.test(key))
      .map((key) => [key!, storage.getItem(key!) ?? '']),
  read: (key) => (OWN_KEY.test(key) ? storage.getItem(key) : null),
  remove: (key) => storage.removeItem(key),
});

/** Answers whether the host has it all. */
export async function handOverResidue(
  residue: Residue,
  desktop: Pick<HostCalls, 'hasMigratedClientPersistence' | 'migrateClientPersistence'>,
): Promise<boolean> {
  const entries = residue.entries();
  if (entries.length === 0) return true;
  try {
    if (!(await desktop.hasMigratedClientPersistence()))
      await desktop.migrateClientPersistence({ entries: entries.map(([key, value]) => ({ key, value })) });
    for (const [key] of entries) residue.remove(key);
    return true;
  } catch (error) {
    captureError(error, { area: 'client-persistence', level: 'warning' });
    return false;
  }
}

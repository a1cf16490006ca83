import type { AccountScope } from '../../foundation/model/accounts/accountScope.ts';
import { accountSecretNames } from './secretNames.ts';
import type { SecretEntries } from './secretRecordFile.ts';

/** An entry as earlier builds wrote it: in the clear, or sealed beside the account that it belongs to. */
export type OlderEntry =
  { kind: 'plain'; value: string } | { kind: 'scoped'; scope?: AccountScope; sealed: string };

const PLAIN = 'plaintext:';
const SCOPED = 'scoped:';

export function readOlderEntry(stored: string): OlderEntry | null {
  if (stored.startsWith(PLAIN))
    return { kind: 'plain', value: Buffer.from(stored.slice(PLAIN.length), 'base64').toString('utf8') };
  if (!stored.startsWith(SCOPED)) return null;
  const [scope, sealed = ''] = stored.slice(SCOPED.length).split(':');
  return { kind: 'scoped', sealed, ...(scope && { scope: scope as AccountScope }) };
}

/**
 * The older entries that can be opened. The access token comes first, since it creates the account that the others
 * belong to.
 */
export function olderEntriesIn(
  entries: SecretEntries,
  open: (stored: string) => string | null,
): { name: string; value: string; scope?: AccountScope }[] {
  const names = new Set([...accountSecretNames, ...Object.keys(entries)]);
  return [...names].flatMap((name) => {
    const stored = entries[name] ?? '';
    const older = readOlderEntry(stored);
    const value = older && open(stored);
    if (value === null) return [];
    return [{ name, value, ...(older?.kind === 'scoped' && { scope: older.scope }) }];
  });
}

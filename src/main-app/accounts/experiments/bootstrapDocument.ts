import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { BootstrapDocument } from '../../../contracts/host/backendWire.ts';

/** What the backend has decided for a user. */
export interface Evaluations extends Omit<BootstrapDocument, 'user'> {
  /** Null when it was asked without an account. */
  userId: string | null;
}

/** Means that nothing is decided yet. */
export const EMPTY_CONFIG = '{}';

/** Throws on a text that isn't a bootstrap document. Entries that make no sense are left out. */
export function decodeBootstrap(config: string): Evaluations {
  const document: unknown = JSON.parse(config);
  if (!isUnknownRecord(document)) throw new TypeError('the bootstrap is not a record');
  const { user, gates, configs, experiments } = document;
  const userId = isUnknownRecord(user) ? user.userID : null;
  return {
    userId: typeof userId === 'string' && userId !== '' ? userId : null,
    gates: entriesOf(gates, (value) => (typeof value === 'boolean' ? value : undefined)),
    configs: entriesOf(configs, (value) => value),
    experiments: entriesOf(experiments, (entry) =>
      isUnknownRecord(entry) && typeof entry.groupName === 'string' && isUnknownRecord(entry.value)
        ? { groupName: entry.groupName, value: entry.value }
        : undefined,
    ),
  };
}

function entriesOf<T>(record: unknown, read: (value: unknown) => T | undefined): Record<string, T> {
  const entries = Object.entries(isUnknownRecord(record) ? record : {});
  return Object.fromEntries(
    entries.flatMap(([name, given]) => {
      const value = read(given);
      return value === undefined ? [] : [[name, value]];
    }),
  );
}

import { basename } from 'node:path';
import { withBoundedDurableFileCopies } from '../durable/damagedCopies.ts';
import { openDurableFileSync } from '../durable/durableFile.ts';
import { reportDesktopDurableFileLine } from '../durable/fileWarnings.ts';
import { withFileNamedFailures } from '../durable/fileNamedFailures.ts';
import { createTambDurableFileOwner } from '../durable/fileOwner.ts';
import { createTaskQueue } from '../tasks/taskQueue.ts';
import type { LocalToolAction } from './actions.ts';
import {
  addStandingGrant,
  emptyLocalStandingGrantSet,
  hasStandingGrant,
  parseLocalStandingGrantFile,
  removeStandingGrants,
  removeStandingGrantsForAction,
  type StandingGrant,
  type StandingGrantQuery,
  type StandingGrantSet,
  serializeLocalStandingGrantFile,
  standingGrantKeyOf,
} from './grantSet.ts';

/** What Bots may do without asking. Operations run in call order, and changes answer with all grants. */
export interface LocalToolStandingGrants {
  grant(record: StandingGrant): Promise<StandingGrant[]>;
  list(): Promise<StandingGrant[]>;
  revoke(key: string): Promise<StandingGrant[]>;
  revokeAllForAction(action: LocalToolAction): Promise<StandingGrant[]>;
  has(query: StandingGrantQuery): Promise<boolean>;
  /** Empty when the file is absent, damaged or of another version. */
  read(): Promise<StandingGrantSet>;
}

export function openLocalToolStandingGrants(
  path: string,
  warn: (message: string) => void,
): LocalToolStandingGrants {
  const log = reportDesktopDurableFileLine;
  const report = (operation: string, error: string) =>
    warn(`tamb local-tool-standing-grants ${operation} failed: ${error}`);
  const owner = createTambDurableFileOwner({ log, report });
  const file = withFileNamedFailures(
    withBoundedDurableFileCopies(
      path,
      openDurableFileSync(path, { parse: parseLocalStandingGrantFile, owner }),
      {
        log,
        report: (error) => report('copy prune', error),
      },
    ),
    basename(path),
  );
  const queue = createTaskQueue();

  const readNow = () => {
    const read = file.read();
    return {
      set: read.kind === 'ok' ? read.value : emptyLocalStandingGrantSet(),
      isDamaged: read.kind === 'damaged',
    };
  };
  const change = (apply: (set: StandingGrantSet) => StandingGrantSet) =>
    queue.run(() => {
      try {
        const { set, isDamaged } = readNow();
        const next = apply(set);
        if (next !== set) {
          if (isDamaged) file.discard();
          file.write(serializeLocalStandingGrantFile(next));
        }
        return [...next.byKey.values()];
      } catch (failure) {
        owner.onWriteFailed(path, failure);
        throw failure;
      }
    });
  const read = () => queue.run(() => readNow().set);

  return {
    grant: (record) => change((set) => addStandingGrant(set, record)),
    list: () => change((set) => set),
    revoke: (key) => change((set) => removeStandingGrants(set, (grant) => standingGrantKeyOf(grant) === key)),
    revokeAllForAction: (action) => change((set) => removeStandingGrantsForAction(set, action)),
    has: async (query) => hasStandingGrant(await read(), query),
    read,
  };
}

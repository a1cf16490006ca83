import { createHash } from 'node:crypto';
import { renameSync, writeFileSync } from 'node:fs';
import { readStateFile } from '../../contracts/daemon/stateFiles.ts';
import type { OrvoBotUserComputerQueuedRequest } from '../../proto/duzaziru/v1/user_computer_pb.js';

/** Many polls' worth. A request comes again only until the next poll has been heard. */
const REMEMBERED = 256;

export interface TakenRequests {
  /** Only a `new` one may start. `inherited`: an earlier daemon took it. Throws when it can't be written down. */
  take(accountScope: string, request: OrvoBotUserComputerQueuedRequest): 'new' | 'repeated' | 'inherited';
}

/**
 * The backend delivers a request until it hears the acknowledgement, which can get lost, or die with the daemon.
 * So each is written down before it starts.
 */
export function openTakenRequests(path: string): TakenRequests {
  let own: string[] = [];
  return {
    take(accountScope, { id, enqueuedAtMs, frame }) {
      const names = JSON.stringify([accountScope, id, String(enqueuedAtMs), frame?.requestId]);
      const key = createHash('sha256').update(names).digest('base64url').slice(0, 22);
      if (own.includes(key)) return 'repeated';
      const stored = readStateFile(path);
      const written: unknown[] = Array.isArray(stored) ? stored : [];
      const isInherited = written.includes(key);
      if (!isInherited) {
        // The file only has to outlive a process. If it had to outlive a crash of the machine, every command would wait
        // for the disk.
        const draft = `${path}.${process.pid}`;
        writeFileSync(draft, JSON.stringify([...written, key].slice(-REMEMBERED)), { mode: 0o600 });
        renameSync(draft, path);
      }
      own = [...own, key].slice(-REMEMBERED);
      return isInherited ? 'inherited' : 'new';
    },
  };
}

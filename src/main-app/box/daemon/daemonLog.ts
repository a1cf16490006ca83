import { openSync } from 'node:fs';
import { attemptSync } from '../../../foundation/attemptSync.ts';
import { shortenLog } from '../../../foundation/durable/shortenLog.ts';

/** Opens the log to which a daemon writes all that it prints. One that an older daemon still uses is shared. */
export function openDaemonLog(path: string): number {
  // There is no log before the first start.
  attemptSync(() => shortenLog(path));
  return openSync(path, 'a', 0o600);
}

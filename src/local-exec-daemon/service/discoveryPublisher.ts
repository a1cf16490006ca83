import { rmSync } from 'node:fs';
import {
  type LocalExecDaemonDiscovery,
  parseLocalExecDaemonDiscovery,
} from '../../contracts/daemon/discoveryRecord.ts';
import { readStateFile } from '../../contracts/daemon/stateFiles.ts';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { writeFileAtomic } from '../../foundation/durable/atomicWrite.ts';
import { errorLogTag } from '../../foundation/errors/errorText.ts';

/** One write at a time; all requests that come meanwhile are served by one more. */
export function createDiscoveryPublisher(deps: {
  path: string;
  record(): LocalExecDaemonDiscovery;
  shouldStop(): boolean;
  log(line: string): void;
}) {
  const { path, log } = deps;
  let isRequested = false;
  let runner: Promise<void> | undefined;

  const run = async () => {
    await Promise.resolve();
    while (isRequested && !deps.shouldStop()) {
      isRequested = false;
      await writeFileAtomic(path, JSON.stringify(deps.record()), { mode: 0o600 }).catch((error: unknown) =>
        log(`discovery publish failed (previous record stands): ${errorLogTag(error)}`),
      );
    }
    runner = undefined;
  };
  return {
    request() {
      isRequested = true;
      runner ??= run();
    },
    /** Leaves a successor's record alone. */
    async clear() {
      await runner;
      if (parseLocalExecDaemonDiscovery(readStateFile(path))?.pid !== process.pid) return;
      const removed = attemptSync(() => rmSync(path, { force: true }));
      if (!removed.ok) log(`failed to clear discovery record on close: ${errorLogTag(removed.error)}`);
    },
  };
}

import { join } from 'node:path';
import { writeFileAtomic } from '../foundation/durable/atomicWrite.ts';
import { reportDesktopEdgeFailure } from '../foundation/errors/edgeFailures.ts';
import { createTaskQueue } from '../foundation/tasks/taskQueue.ts';

export interface DesktopStatusOptions {
  userDataDir: string;
  pid: number;
  appVersion: string;
  startedAtMs: number;
}

/** Leaves a file that tells support tools whether the app runs, and whether anybody is signed in. */
export function desktopStatusMarker(options: DesktopStatusOptions): (signedIn: boolean) => Promise<void> {
  const { userDataDir, pid, appVersion, startedAtMs } = options;
  const writes = createTaskQueue();
  return (signedIn) => {
    const text = JSON.stringify({ version: 1, pid, appVersion, startedAtMs, signedIn });
    // Writes follow one another, so that the last status stays.
    return writes
      .run(() => writeFileAtomic(join(userDataDir, 'desktop-status.json'), text, { mode: 0o600 }))
      .catch((error: unknown) => reportDesktopEdgeFailure('desktop-status', 'marker-write', error));
  };
}

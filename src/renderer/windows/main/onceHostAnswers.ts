import type { Client } from '../../client/client.ts';
import { scheduleTask } from '../../platform/timing/scheduleTask.ts';

/** At a quiet moment once the host answers calls. On a slow start the window is there well before that. */
export function onceHostAnswers({ auth }: Pick<Client, 'auth'>, run: () => void): void {
  const tryIt = () => {
    if (!auth.snapshots.get().isLoaded) return false;
    scheduleTask('warm-up', run);
    return true;
  };
  if (tryIt()) return;
  const stop = auth.snapshots.subscribe(() => {
    if (tryIt()) stop();
  });
}

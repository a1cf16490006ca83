import type { ComputerUseGrants } from '../../../contracts/host/methods/devicePermissions.ts';
import type { Handle } from '../../../foundation/clock.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import type { ActivitySource } from '../../../foundation/timing/activity.ts';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import { createHostResource, type HostReadDeps } from '../reads/hostReads.ts';
import { createWatchers } from '../reads/watchedPoll.ts';

/** What the system lets the helper see and drive. It tells nobody of a change, so it is asked while somebody watches. */
export function createComputerUsePermissionsStore(deps: HostReadDeps & { activity: ActivitySource }) {
  const { desktop, clock, activity } = deps;
  const { snapshots, refresh, heal, dispose } = createHostResource<ComputerUseGrants>(deps, {
    domain: 'permissions',
    operation: 'readComputerUsePermissions',
    quietRevalidation: { isSameValue: structuralEquals },
    read: () => desktop.readComputerUsePermissions(),
  });
  const policy = createPollingPolicy({
    name: 'computer-use-permissions',
    intervalMs: 2000,
    leading: false,
    clock,
  });
  const { isWatched, watch } = createWatchers(pace);
  const shown = activity.subscribe(pace);
  let poll: Handle | null = null;
  let isDisposed = false;

  function pace() {
    if (isDisposed || !isWatched() || activity.read() === 'hidden') {
      poll?.dispose();
      poll = null;
    } else if (!poll) {
      void refresh();
      poll = policy.start(async () => {
        const grants = snapshots.get();
        if (grants.status === 'ready' && !(grants.value.accessibility && grants.value.screenRecording))
          await refresh();
      });
    }
  }
  return {
    helperName: desktop.computerUseHelperName,
    grants: snapshots,
    watch,
    refresh,
    retry: heal,
    openSettings: () => desktop.openComputerUsePermissionSettings(),
    dispose() {
      isDisposed = true;
      shown.dispose();
      pace();
      dispose();
    },
  };
}

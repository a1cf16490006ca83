import {
  isUpdateStatus,
  type PendingRestart,
  type UpdateStatus,
  type UpdateTrack,
} from '../../../contracts/host/updateStatus.ts';
import { createListeners } from '../../../foundation/ports/listeners.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { captureError, reportOutcome } from '../../platform/errorReports.ts';
import { createHostResource, type HostReadDeps } from '../reads/hostReads.ts';
import { malformedReplyFailure } from '../transport/failures.ts';

function accepted(status: UpdateStatus): UpdateStatus {
  if (!isUpdateStatus(status)) throw malformedReplyFailure('The update status has an unknown form.');
  return status;
}

/** The state of the app's updates, and the application menu's wishes to restart into one. */
export function createUpdateStatusResource(deps: HostReadDeps) {
  const { desktop } = deps;
  const { snapshots, load, refresh, heal, ingest, write, dispose } = createHostResource<UpdateStatus>(deps, {
    domain: 'update',
    operation: 'getUpdateStatus',
    quietRevalidation: { isSameValue: structuralEquals },
    read: async () => accepted(await desktop.getUpdateStatus()),
  });
  const writeStatus = (call: () => Promise<UpdateStatus>) => write(async () => accepted(await call()));

  const restartListeners = createListeners<[PendingRestart]>();
  let confirmingVersion: string | null = null;
  const isKnown = () => shownValue(snapshots.get()) !== undefined;

  /** Takes the wish from the host, which keeps it until a page has confirmed. */
  async function takeRestartWish(): Promise<void> {
    if (restartListeners.count === 0 || !isKnown()) return;
    const wish = await desktop.getPendingRestartToUpdate();
    if (!wish || restartListeners.count === 0 || wish.version === confirmingVersion) return;
    confirmingVersion = wish.version;
    const confirmation = desktop.confirmRestartToUpdate({ version: wish.version });
    restartListeners.tell(wish);
    try {
      await confirmation;
    } finally {
      if (confirmingVersion === wish.version) confirmingVersion = null;
    }
  }
  const lookForRestart = () => reportOutcome('restart-to-update', takeRestartWish());
  const stopWaiting = snapshots.subscribe(() => {
    if (!isKnown()) return;
    stopWaiting();
    lookForRestart();
  });

  return {
    snapshots,
    connect: load,
    refresh,
    ingestStatus(status: UpdateStatus) {
      try {
        ingest(accepted(status));
      } catch (error) {
        captureError(error, { area: 'update-status' });
      }
    },
    noteReconnect: heal,
    check: () => writeStatus(() => desktop.checkForUpdates()),
    setTrack: (track: UpdateTrack | null) => writeStatus(() => desktop.setUpdateTrack({ track })),
    setAutoUpdateWhenIdle: (enabled: boolean) =>
      writeStatus(() => desktop.setAutoUpdateWhenIdle({ enabled })),
    quitAndInstall: (expectedVersion: string) => desktop.quitAndInstallUpdate({ expectedVersion }),
    ingestRestartToUpdate: lookForRestart,
    subscribeRestartToUpdate(fn: (wish: PendingRestart) => void) {
      const stop = restartListeners.add(fn);
      lookForRestart();
      return stop;
    },
    dispose() {
      stopWaiting();
      restartListeners.clear();
      dispose();
    },
  };
}

import { useState } from 'react';
import { isRebuild } from '../../client/box/rebuild/lockState.ts';
import {
  useComputerRebuild,
  useComputerRebuildPresentation,
} from '../../client/box/rebuild/useComputerRebuild.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitBannerButton } from '../../platform/app-kit/banner/BannerFrame.tsx';
import { KitNotice } from '../../platform/app-kit/banner/KitNotice.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import {
  ComputerCouldntReachDialog,
  ComputerFailureDialog,
  ComputerRecoverConfirmDialog,
  ComputerTakingLongerDialog,
} from './dialogs.tsx';
import { text } from './messages.ts';
import { RebuildProgress } from './RebuildProgress.tsx';
import { useBoxVisibilityReport, useRecreateHeartbeat } from './visibilityReports.ts';
import { lifecycleDialogOf } from './whichDialog.ts';

/** All that a window shows of a rebuild of the box. */
export function ComputerLifecycle() {
  const say = useTranslate();
  const { computerRebuild, computerRebuildEscalation: watch, desktop } = useClient();
  const lock = useStore(computerRebuild.lockSnapshots);
  const { escalation, recovery } = useStore(watch.snapshots);
  const { failure, error, canRecover, canReset, reset, recover, dismissFailure } = useComputerRebuild();
  const { continueInBackground, holdReconnectDialogOnScreen } = useComputerRebuildPresentation();
  const [isConfirmAsked, setConfirmAsked] = useState(false);
  const mayRecover = recovery === 'available' || escalation === 'unreachable';
  if (isConfirmAsked && !mayRecover) setConfirmAsked(false);
  const dialog = isConfirmAsked
    ? 'recover-confirm'
    : lifecycleDialogOf({ ...lock, escalation, failure, isRecoverConfirmRequested: isConfirmAsked });
  useRebuildReports();

  const recoverButton = recovery === 'available' && (
    <KitBannerButton kind="secondary" onClick={() => setConfirmAsked(true)}>
      {say(text.recover)}
    </KitBannerButton>
  );
  const failedKind = dialog === 'reset-failed' ? 'reset' : 'recover';
  return (
    <>
      {lock.kind && (
        <RebuildProgress
          {...{ lock, recoverButton }}
          kind={lock.kind}
          isSlow={escalation === 'taking-longer'}
          isCovered={dialog !== null}
        />
      )}
      {!lock.isLocked && failure?.kind === 'update' && (
        <div className="tamb-shell__banner">
          <KitNotice
            sentiment="warning"
            title={say(text.updateFailed)}
            body={say(text.updateFailedDetail)}
            actions={
              <>
                {recoverButton}
                <KitBannerButton kind="secondary" onClick={dismissFailure}>
                  {say(text.dismiss)}
                </KitBannerButton>
              </>
            }
          />
        </div>
      )}
      {!lock.isLocked && !failure && error && (
        <div className="tamb-shell__banner">
          <KitNotice
            sentiment="warning"
            title={say(error)}
            actions={
              <KitBannerButton kind="secondary" onClick={dismissFailure}>
                {say(text.dismiss)}
              </KitBannerButton>
            }
          />
        </div>
      )}
      <ComputerFailureDialog
        open={dialog === 'reset-failed' || dialog === 'recover-failed'}
        kind={failedKind}
        canRetry={failedKind === 'reset' ? canReset : canRecover}
        onRetry={() => void (failedKind === 'reset' ? reset() : recover())}
        onDismiss={dismissFailure}
      />
      <ComputerCouldntReachDialog
        open={dialog === 'couldnt-reach'}
        canRecover={canRecover}
        onRecover={() => setConfirmAsked(true)}
        onRetry={() => {
          watch.retry();
          holdReconnectDialogOnScreen();
          reportOutcome('gateway-reconnect', desktop.forceReconnectGateway());
        }}
      />
      <ComputerRecoverConfirmDialog
        open={dialog === 'recover-confirm'}
        canRecover={canRecover}
        onConfirm={() => void recover()}
        onCancel={() => setConfirmAsked(false)}
      />
      <ComputerTakingLongerDialog
        open={dialog === 'taking-longer'}
        kind={lock.kind === 'reset' ? 'reset' : 'recover'}
        onKeepWaiting={watch.keepWaiting}
        onContinueInBackground={() => {
          watch.keepWaiting();
          continueInBackground();
        }}
      />
    </>
  );
}

const OUTCOMES = { settled: 'ready', failed: 'failed' } as const;

function useRebuildReports(): void {
  const { computerRebuild, boxMigration } = useClient();
  const { kind, stage, operationId, lastResolution } = useStore(computerRebuild.lockSnapshots);
  const { pendingKind } = useStore(computerRebuild.actionsSnapshots);
  const { phase } = useStore(boxMigration.snapshots);
  const facts = { operationId: operationId ?? undefined, surface: useComputerRebuildPresentation().surface };
  useRecreateHeartbeat(isRebuild(kind), {
    ...facts,
    stage: stage ?? undefined,
    migrationPhase: phase ?? undefined,
  });
  useBoxVisibilityReport({
    ...facts,
    event: 'recreate',
    isVisible: kind !== null,
    kind: kind ?? undefined,
    trigger: pendingKind === null ? 'host' : pendingKind === 'recover' ? 'recovery' : 'user',
    outcome: lastResolution ? OUTCOMES[lastResolution] : undefined,
  });
}

import type { ReactNode } from 'react';
import type { LockKind, LockView } from '../../client/box/rebuild/lockState.ts';
import { useComputerRebuildPresentation } from '../../client/box/rebuild/useComputerRebuild.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitBannerButton } from '../../platform/app-kit/banner/BannerFrame.tsx';
import { KitNotice } from '../../platform/app-kit/banner/KitNotice.tsx';
import { KitDialogBody } from '../../platform/app-kit/dialog/KitDialog.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { ComputerLifecycleDialog } from './dialogs.tsx';
import { text, titleText } from './messages.ts';
import { ComputerProgressBar } from './ComputerProgressBar.tsx';
import { ComputerStepList } from './StepList.tsx';
import { lifecycleStepsOf } from './steps.ts';

export interface RebuildProgressProps {
  lock: LockView;
  kind: LockKind;
  isSlow: boolean;
  /** Whether another dialog is open, so that this one waits. */
  isCovered: boolean;
  recoverButton: ReactNode;
}

/** The progress of a rebuild: its steps in front of the window, or one line above the chat. */
export function RebuildProgress({ lock, kind, isSlow, isCovered, recoverButton }: RebuildProgressProps) {
  const say = useTranslate();
  const { surface, continueInBackground, restoreForeground } = useComputerRebuildPresentation();
  const migration = useStore(useClient().boxMigration.snapshots);
  const isOwn = lock.operationId !== null && migration.operationId === lock.operationId;
  const { steps, activeIndex, progress } = lifecycleStepsOf(say, {
    kind,
    stage: lock.stage ?? 'preparing',
    migrationStatus: isOwn ? migration.phase : null,
    migrationPhases: migration.migrationPhases,
    pullPercent: lock.pullPercent,
  });
  const hasSteps = kind !== 'reconnecting';
  const detail = isSlow ? text.updateSlow : hasSteps ? text.sendsPaused : text.reconnectingDetail;

  if (surface === 'background')
    return (
      <div className="tamb-shell__banner">
        <KitNotice
          sentiment="progress"
          title={say(titleText[kind])}
          body={
            hasSteps && !isSlow
              ? say(text.stepWhilePaused, { step: steps[activeIndex]?.label ?? '' })
              : say(detail)
          }
          actions={
            recoverButton || (
              <KitBannerButton kind="secondary" onClick={restoreForeground}>
                {say(text.show)}
              </KitBannerButton>
            )
          }
        />
      </div>
    );
  return (
    <ComputerLifecycleDialog
      className="tamb-computer-rebuild-dialog"
      title={titleText[kind]}
      description={detail}
      open={!isCovered}
      onDismiss={continueInBackground}
      actions={[{ label: text.continueInBackground, onClick: continueInBackground }]}
    >
      {hasSteps && (
        <KitDialogBody>
          <ComputerStepList steps={steps} label={say(text.steps)} />
          <ComputerProgressBar value={progress} />
        </KitDialogBody>
      )}
    </ComputerLifecycleDialog>
  );
}

import { useEffect, useState } from 'react';
import type { ComputerUpgradeSchedule } from '../../../../contracts/host/computerUpgrade.ts';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { useComputerRebuild, useIsRebuildLocked } from '../../../client/box/rebuild/useComputerRebuild.ts';
import { useClient } from '../../../client/useClient.tsx';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { ConfirmTwiceButton } from '../../../settings-rows/ConfirmTwiceButton.tsx';
import { SettingCard } from '../../../settings-rows/SettingCard.tsx';
import { SettingsSection } from '../../../settings-rows/SettingsSection.tsx';
import { text } from './messages.ts';
import { upgradeScheduleLine } from './scheduleLine.ts';
import { UpdateStatusBanner, type UpdateStatusBannerProps } from './UpdateStatusBanner.tsx';
import { UpgradeDialog, type UpgradeDialogState } from './UpgradeDialog.tsx';
import { useIsUpdateAvailable } from './useIsUpdateAvailable.ts';
import { useRebuildRequests } from './useRebuildRequests.ts';

const NOTHING_AHEAD: readonly ComputerUpgradeSchedule['state'][] = ['unspecified', 'completed', 'cancelled'];

/** Updates and resets the box. Its progress and its failures are drawn by `../../rebuild-progress/`. */
export function BotComputerSettings() {
  const texts = useTexts();
  const { say } = texts;
  const { computerUpgradeSchedule: schedules, timeZone } = useClient();
  const rebuild = useComputerRebuild();
  const request = useRebuildRequests();
  const isBusy = useIsRebuildLocked() || rebuild.isBlocked;
  const canSchedule = useStore(schedules.enabled);
  const known = shownValue(useStore(schedules.snapshots))?.schedule ?? null;
  const schedule = known && !NOTHING_AHEAD.includes(known.state) ? known : null;
  const [dialog, setDialog] = useState<UpgradeDialogState | null>(null);
  const status = useUpdateStatus();
  useEffect(() => void timeZone.load(), [timeZone]);

  const canUpdate = rebuild.canUpdate && !isBusy;
  const updateNow = () => {
    setDialog(null);
    void request.update();
  };
  return (
    <SettingsSection anchorId="bot-computer">
      {status && <UpdateStatusBanner {...status} />}
      <SettingCard
        anchorId="update-computer"
        description={schedule ? upgradeScheduleLine(texts, schedule) : undefined}
      >
        {schedule && (
          <Button variant="ghost" onClick={() => setDialog('scheduled')}>
            {say(text.manage)}
          </Button>
        )}
        {canSchedule ? (
          <Button variant="secondary" isPending={rebuild.isUpdatePending} onClick={() => setDialog('choice')}>
            {say(rebuild.isUpdatePending ? text.updating : text.update)}
          </Button>
        ) : (
          <ConfirmTwiceButton
            idleLabel={say(text.update)}
            pendingLabel={say(text.updating)}
            isPending={rebuild.isUpdatePending}
            disabled={!canUpdate}
            onConfirm={updateNow}
          />
        )}
      </SettingCard>
      <SettingCard
        anchorId="reset-computer"
        description={rebuild.canReset ? undefined : say(text.notInGroup)}
      >
        <Button
          variant="secondary"
          tone="danger"
          isPending={rebuild.isResetPending}
          disabled={!rebuild.isResetPending && (isBusy || !rebuild.canReset)}
          onClick={() => void request.reset()}
        >
          {say(rebuild.isResetPending ? text.resetting : text.reset)}
        </Button>
      </SettingCard>
      {dialog && (
        <UpgradeDialog
          state={dialog}
          schedule={schedule}
          updateNowEnabled={canUpdate}
          onClose={() => setDialog(null)}
          onSchedule={() => setDialog(schedule ? 'reschedule' : 'schedule')}
          onReschedule={() => setDialog('reschedule')}
          onUpdateNow={updateNow}
        />
      )}
    </SettingsSection>
  );
}

/** Null until it is known whether there is an update. */
function useUpdateStatus(): UpdateStatusBannerProps | null {
  const { say } = useTexts();
  const { computerUpdateRefusal } = useClient();
  const isLocked = useIsRebuildLocked();
  const { error } = useComputerRebuild();
  const problem = useStore(computerUpdateRefusal.refusalSnapshots)?.message ?? error;
  const isAvailable = useIsUpdateAvailable();
  if (problem) return { status: 'failed', message: say(problem) };
  if (!isLocked && isAvailable === undefined) return null;
  const status = isLocked ? 'working' : isAvailable ? 'available' : 'current';
  return { status, message: say(text[status]) };
}

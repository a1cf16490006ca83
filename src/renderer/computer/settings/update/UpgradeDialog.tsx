import { useId, useState } from 'react';
import type { ComputerUpgradeSchedule } from '../../../../contracts/host/computerUpgrade.ts';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { useComputerUpgradeSchedule } from '../../../client/box/useComputerUpgradeSchedule.ts';
import { useClient } from '../../../client/useClient.tsx';
import { KitDialogAction, KitDialogActions } from '../../../platform/app-kit/dialog/actions.tsx';
import { KitDialog, KitDialogBody } from '../../../platform/app-kit/dialog/KitDialog.tsx';
import { QuestionHeader } from '../../../platform/app-kit/dialog/QuestionHeader.tsx';
import { KitInput } from '../../../platform/app-kit/fields/KitInput.tsx';
import { KitSwitch } from '../../../platform/app-kit/fields/KitSwitch.tsx';
import { reportOutcome } from '../../../platform/errorReports.ts';
import { homeLocaleOf } from '../../../platform/messages/homeLocale.ts';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { text as shared } from '../messages.ts';
import { text } from './messages.ts';
import { isUnderWay, upgradeScheduleLine } from './scheduleLine.ts';

export type UpgradeDialogState = 'choice' | 'schedule' | 'reschedule' | 'scheduled';

export interface UpgradeDialogProps {
  state: UpgradeDialogState;
  schedule: ComputerUpgradeSchedule | null;
  updateNowEnabled: boolean;
  onClose(): void;
  onSchedule(): void;
  onReschedule(): void;
  onUpdateNow(): void;
}

export function UpgradeDialog(props: UpgradeDialogProps) {
  const { state, schedule, onClose } = props;
  if (state === 'choice') return <UpgradeChoiceDialog {...props} />;
  if (state === 'schedule') return <ScheduleUpdateDialog schedule={null} onClose={onClose} />;
  const key = `${schedule?.localTime} ${schedule?.timeZone} ${schedule?.recurring}`;
  if (state === 'reschedule' && schedule && !isUnderWay(schedule))
    return <ScheduleUpdateDialog key={key} schedule={schedule} onClose={onClose} />;
  return <ScheduledUpdateDialog key={key} {...props} />;
}

function UpgradeChoiceDialog({ onClose, onSchedule, onUpdateNow, updateNowEnabled }: UpgradeDialogProps) {
  const say = useTranslate();
  return (
    <KitDialog open size="md" className="tamb-computer-upgrade-choice-dialog" onClose={onClose}>
      <QuestionHeader title={say(text.choiceTitle)} description={say(text.choiceDetail)} />
      <KitDialogActions>
        <KitDialogAction onClick={onSchedule}>{say(text.schedule)}</KitDialogAction>
        <KitDialogAction variant="primary" disabled={!updateNowEnabled} onClick={onUpdateNow}>
          {say(text.updateNow)}
        </KitDialogAction>
      </KitDialogActions>
    </KitDialog>
  );
}

function ScheduleUpdateDialog({ schedule, onClose }: Pick<UpgradeDialogProps, 'schedule' | 'onClose'>) {
  const { say, locale } = useTexts();
  const { timeZone: zoneStore } = useClient();
  const chosenZone = shownValue(useStore(zoneStore.snapshots))?.override;
  const timeZone = schedule?.timeZone ?? chosenZone ?? new Intl.DateTimeFormat().resolvedOptions().timeZone;
  const [localTime, setLocalTime] = useState(schedule?.localTime ?? '00:00');
  const [recurring, setRecurring] = useState(schedule?.recurring ?? false);
  const saving = useComputerUpgradeSchedule();
  const recurringId = useId();
  const save = () => {
    if (localTime === '' || saving.isPending) return;
    const write = schedule ? saving.reschedule : saving.schedule;
    reportOutcome('upgrade-schedule', write({ timeZone, localTime, recurring }).then(onClose));
  };
  return (
    <KitDialog open size="md" variant="form" isDismissable={!saving.isPending} onClose={onClose}>
      <QuestionHeader
        title={say(schedule ? text.rescheduleTitle : text.scheduleTitle)}
        description={say(text.scheduleDetail)}
      />
      <KitDialogBody>
        <label className="tamb-schedule-field">
          {say(text.time, { zone: timeZone.replaceAll('_', ' ') })}
          <KitInput
            type="time"
            // Otherwise, Korean users would have to choose AM or PM before any figure counts.
            lang={locale === 'en' ? homeLocaleOf(locale) : `${homeLocaleOf(locale)}-u-hc-h23`}
            value={localTime}
            onChange={({ target }) => setLocalTime(target.value)}
            onKeyDown={({ key }) => key === 'Enter' && save()}
          />
        </label>
        <div className="tamb-schedule-field">
          <span id={recurringId}>{say(text.recurring)}</span>
          <KitSwitch
            labelledBy={recurringId}
            isChecked={recurring}
            isDisabled={schedule?.state === 'waiting-for-image'}
            onToggle={setRecurring}
          />
        </div>
        {saving.failure !== null && <p role="alert">{say(shared.notSaved)}</p>}
      </KitDialogBody>
      <KitDialogActions>
        <KitDialogAction disabled={saving.isPending} onClick={onClose}>
          {say(shared.cancel)}
        </KitDialogAction>
        <KitDialogAction
          variant="primary"
          disabled={localTime === ''}
          isPending={saving.isPending}
          onClick={save}
        >
          {say(text.save)}
        </KitDialogAction>
      </KitDialogActions>
    </KitDialog>
  );
}

function ScheduledUpdateDialog({ schedule, onClose, onReschedule }: UpgradeDialogProps) {
  const texts = useTexts();
  const { say } = texts;
  const isOver = schedule?.state === 'failed' || schedule?.state === 'missed';
  const ending = useComputerUpgradeSchedule();
  const end = () =>
    reportOutcome('upgrade-schedule', (isOver ? ending.dismissTerminal() : ending.cancel()).then(onClose));
  return (
    <KitDialog open size="md" isDismissable={!ending.isPending} onClose={onClose}>
      <QuestionHeader
        title={say(text.scheduledTitle)}
        description={schedule ? upgradeScheduleLine(texts, schedule) : say(text.noSchedule)}
      />
      {ending.failure !== null && (
        <KitDialogBody>
          <p role="alert">{say(shared.notSaved)}</p>
        </KitDialogBody>
      )}
      <KitDialogActions layout="responsive-stack">
        {schedule && !isUnderWay(schedule) && (
          <>
            <KitDialogAction isPending={ending.isPending} onClick={end}>
              {say(isOver ? text.dismiss : text.cancelUpdate)}
            </KitDialogAction>
            <KitDialogAction disabled={ending.isPending} onClick={onReschedule}>
              {say(text.reschedule)}
            </KitDialogAction>
          </>
        )}
        <KitDialogAction variant="primary" disabled={ending.isPending} onClick={onClose}>
          {say(text.done)}
        </KitDialogAction>
      </KitDialogActions>
    </KitDialog>
  );
}

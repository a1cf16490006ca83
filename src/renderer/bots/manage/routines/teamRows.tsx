import type { TeamBotAutomation } from '../../../../contracts/host/teamBotAutomations.ts';
import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import type {
  TeamBotAutomationsEntry,
  TeamRoutineWrite,
} from '../../../client/activity/teamBotAutomations.ts';
import { useShowToast } from '../../../client/notices/Toasts.tsx';
import { KitSwitch } from '../../../platform/app-kit/fields/KitSwitch.tsx';
import { KitMenu } from '../../../platform/app-kit/floating/KitMenu.tsx';
import { InfoPaneRow } from '../../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { captureError } from '../../../platform/errorReports.ts';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { CopyRoutineIdItem } from '../../../routines/RoutineMenuItems.tsx';
import type { Viewpoint } from '../../../routines/schedule/describeSchedule.ts';
import { describeRoutineTrigger } from '../../../routines/triggers/describeRoutineTrigger.ts';
import { useRoutineEnabledToggle } from '../../../routines/useRoutineEnabledToggle.ts';
import { text } from './messages.ts';
import { triggerOf } from './listOrder.ts';

interface TeamRoutineProps {
  entry: TeamBotAutomationsEntry;
  routine: TeamBotAutomation;
}

/**
 * Shows a toast when a write doesn't land. `whenGone`: the text for a routine that is gone, and for a call that failed.
 */
function useTeamWrite() {
  const say = useTranslate();
  const showToast = useShowToast();
  return async (write: Promise<TeamRoutineWrite>, whenGone: MessageId) => {
    const answer = await write.catch((error: unknown) => captureError(error, { area: 'automations' }));
    if (answer?.kind === 'updated') return;
    const isRefused = answer?.kind === 'refused' && answer.reason !== 'not-found';
    showToast({ kind: 'error', text: say(isRefused ? text.changeFailed : whenGone) });
  };
}

export function TeamRoutineMark() {
  return (
    <KitText level="label" color="tertiary">
      {useTranslate()(text.teamRoutine)}
    </KitText>
  );
}

export function ForTeamItem({ entry, routine: { automationId, isTeamAutomation } }: TeamRoutineProps) {
  const say = useTranslate();
  const write = useTeamWrite();
  return (
    <KitMenu.Item
      leading={<Icon name="people" />}
      onSelect={() =>
        void write(entry.setForTeam({ automationId, forTeam: !isTeamAutomation }), text.changeFailed)
      }
    >
      {say(isTeamAutomation ? text.makePersonal : text.makeForTeam)}
    </KitMenu.Item>
  );
}

/** Doesn't show the routine's instructions and runs, which only its maker may see. */
export function TeammateRoutineRow(
  props: TeamRoutineProps & { rowKey: string; viewer: Viewpoint; onSwitch(): void },
) {
  const { entry, routine, rowKey, viewer, onSwitch } = props;
  const texts = useTexts();
  const write = useTeamWrite();
  const { isEnabled, toggle } = useRoutineEnabledToggle(routine.automationId, routine.isEnabled, (next) =>
    write(
      entry.setEnabled({ automationId: routine.automationId, isEnabled: next }),
      next ? text.resumeFailed : text.pauseFailed,
    ),
  );
  const trigger = describeRoutineTrigger(texts, { ...routine, trigger: triggerOf(routine) }, viewer);
  const name = routine.runAs.displayName;
  return (
    <InfoPaneRow
      rowKey={rowKey}
      lead={<Icon name="people" />}
      title={routine.name}
      meta={name ? texts.say(text.runsAs, { trigger, name }) : trigger}
      wrap="meta"
      accessory={routine.isTeamAutomation && <TeamRoutineMark />}
      toggle={
        <KitSwitch
          // A paused routine goes to the end, and the next one comes under the pointer.
          data-toggles="routine"
          isChecked={isEnabled}
          isDisabled={!routine.viewerCapabilities.canToggle}
          label={routine.name}
          onToggle={(next) => {
            onSwitch();
            void toggle(next);
          }}
        />
      }
      actions={
        <>
          {routine.canSetForTeam && <ForTeamItem {...{ entry, routine }} />}
          <CopyRoutineIdItem automationId={routine.automationId} />
        </>
      }
    />
  );
}

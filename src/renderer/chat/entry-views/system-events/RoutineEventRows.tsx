import { useContext } from 'react';
import { useRoutinePresence } from '../../../client/activity/useRoutinePresence.ts';
import { ShellActionsContext } from '../../../client/shellActions.ts';
import { KitSystemEventChip, KitSystemEventLabel } from '../../../platform/app-kit/text/systemEvent.tsx';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import type { AutomationOutcome } from '../../rows/automationChanges.ts';
import { useTranscriptInteractions } from '../pieces/TranscriptInteractions.tsx';
import { TranscriptRowFrame } from '../shell/TranscriptRowFrame.tsx';
import { CollapsedChips } from './CollapsedChips.tsx';
import { text } from './messages.ts';
import { routineVerbOf } from './systemEventText.ts';

const clock = <Icon name="clock" size="xs" />;

export const RoutineEventRows = ({ outcomes }: { outcomes: readonly AutomationOutcome[] }) =>
  outcomes.map((outcome) => (
    <TranscriptRowFrame key={outcome.action} className="tamb-system-event">
      <RoutineEventWords {...outcome} />
    </TranscriptRowFrame>
  ));

export function RoutineEventWords({ action, routines }: AutomationOutcome) {
  const texts = useTexts();
  const { say } = texts;
  const verb = routineVerbOf(texts, action);
  const chips = routines.map((routine) => (
    <RoutineChip key={routine.automationId} {...routine} action={action} />
  ));
  const count = chips.length;
  return (
    <>
      <KitSystemEventLabel tone="tertiary">
        {count > 2 ? verb : say(text.routines, { 0: count, verb })}
      </KitSystemEventLabel>
      {count > 2 ? (
        <CollapsedChips label={say(text.routineCount, { count })} leading={clock}>
          {chips}
        </CollapsedChips>
      ) : (
        <>
          {chips[0]}
          {count === 2 && <KitSystemEventLabel tone="tertiary">{say(text.and)}</KitSystemEventLabel>}
          {chips[1]}
        </>
      )}
    </>
  );
}

export interface RoutineChipProps {
  automationId: string;
  automationName: string;
  action: string;
}

function RoutineChip({ automationId, automationName, action }: RoutineChipProps) {
  const say = useTranslate();
  const { agentId } = useTranscriptInteractions();
  const openPane = useContext(ShellActionsContext)?.openPane;
  const { isDeleted } = useRoutinePresence(agentId, automationId);
  const tellsOfDeletion = action === 'deleted';
  const opening = openPane &&
    !isDeleted &&
    !tellsOfDeletion && {
      'aria-label': say(text.openRoutine, { automationName }),
      onClick: () => openPane({ agentId, automationId }),
    };
  return (
    <>
      <KitSystemEventChip {...opening} leading={clock} title={automationName}>
        {automationName}
      </KitSystemEventChip>
      {isDeleted && !tellsOfDeletion && (
        <KitSystemEventLabel tone="tertiary">{say(text.sinceDeleted)}</KitSystemEventLabel>
      )}
    </>
  );
}

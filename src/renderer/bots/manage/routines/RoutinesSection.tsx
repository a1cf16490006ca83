import { useId } from 'react';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { InfoPaneSection } from '../../../platform/app-kit/info-pane/sections.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { BotRoutinesList } from './BotRoutinesList.tsx';
import { text } from './messages.ts';
import { useBotRoutines } from './useBotRoutines.ts';

/** On the manage screen: all of the Bot's routines, under their own heading. */
export function RoutinesSection({ agent }: { agent: AgentRow }) {
  const say = useTranslate();
  const headingId = useId();
  const { automations, isTeamUnavailable, isSettled, coldFailure } = useBotRoutines(agent);
  // "None yet" might not be true.
  if (isTeamUnavailable && automations.length === 0 && isSettled && !coldFailure) return null;
  return (
    <InfoPaneSection heading={say(text.routines)} headingId={headingId}>
      <BotRoutinesList agent={agent} labelledBy={headingId} shows="all" />
    </InfoPaneSection>
  );
}

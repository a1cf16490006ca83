import { use, useId } from 'react';
import { focusComposer } from '../../../chat/composer/intake/fillComposer.ts';
import { ReadFailureStatus, ReadLoadingStatus } from '../../../client/reads/ReadStatusRows.tsx';
import { type AgentRow, isServerHosted } from '../../../client/roster/agentRow.ts';
import { ShellActionsContext } from '../../../client/shellActions.ts';
import { useClient } from '../../../client/useClient.tsx';
import { MeetingRow } from '../../../meetings/MeetingRow.tsx';
import { useCurrentAndUpcomingMeetings } from '../../../meetings/useBotMeetings.ts';
import { InfoPaneEmptyCopy } from '../../../platform/app-kit/info-pane/emptyStates.tsx';
import { InfoPaneCardList } from '../../../platform/app-kit/info-pane/sections.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { RoutineRow } from '../../../routines/RoutineRow.tsx';
import { useViewpoint } from '../../../routines/useViewpoint.ts';
import { text } from './messages.ts';
import { allRoutinesOf, profileScheduleOf, type ScheduleItem } from './listOrder.ts';
import { ForTeamItem, TeammateRoutineRow, TeamRoutineMark } from './teamRows.tsx';
import { routinesRead, useBotRoutines } from './useBotRoutines.ts';
import { useRowReorder } from './useRowReorder.ts';

export interface BotRoutinesListProps {
  agent: AgentRow;
  labelledBy: string;
  /** `upcoming` leaves out what is over, and has the soonest first. */
  shows: 'all' | 'upcoming';
}

/** Puts a prompt into the composer of the Bot's main chat, and clears away what covers that. */
function useSeedPrompt(agentId: string): (prompt: string) => void {
  const client = useClient();
  const shell = use(ShellActionsContext);
  return (prompt) => {
    client.selection.select(agentId, { sessionId: '' });
    client.uiState.clearChat();
    shell?.seedPrompt(agentId, prompt);
    // Waits for the closing menu, which gives the focus back to its button: the next space would open it again.
    requestAnimationFrame(() => focusComposer(client, agentId));
  };
}

export function BotRoutinesList({ agent, labelledBy, shows }: BotRoutinesListProps) {
  const say = useTranslate();
  // The server queues the runs that fall due together.
  const viewer = { ...useViewpoint(), approximate: isServerHosted(agent) };
  const seedPrompt = useSeedPrompt(agent.id);
  const routines = useBotRoutines(agent);
  const meetings = useCurrentAndUpcomingMeetings(agent);
  const { teamEntry: entry, coldFailure, isSettled, retry } = routines;
  const openedId = useStoreSelector(useClient().automations.opened, (opened) => opened?.automationId);
  const items =
    shows === 'all'
      ? allRoutinesOf(routines)
      : profileScheduleOf(
          { ...routines, meetings },
          { nowMs: viewer.referenceMs, timeZone: viewer.timeZone, openedId, isMerged: true },
        );
  const { cardRef, capture } = useRowReorder(items.map(({ key }) => key).join());

  function rowOf(item: ScheduleItem) {
    const { key } = item;
    if (item.kind === 'meeting')
      return <MeetingRow key={key} rowKey={key} {...{ agent, viewer }} meeting={item.meeting} />;
    const { kind, automation } = item;
    const row = { rowKey: key, viewer, onSwitch: capture };
    if (kind === 'teammate-automation')
      return entry && <TeammateRoutineRow key={key} {...row} entry={entry} routine={automation} />;
    const inTeam = routines.teamFactsOf(automation.id);
    return (
      <RoutineRow
        key={key}
        {...row}
        agentId={agent.id}
        onSeedPrompt={seedPrompt}
        routine={automation}
        accessory={inTeam?.isTeamAutomation && <TeamRoutineMark />}
        extraMenu={entry && inTeam?.canSetForTeam && <ForTeamItem entry={entry} routine={inTeam} />}
      />
    );
  }
  function status() {
    if (coldFailure)
      return <ReadFailureStatus definition={routinesRead} size="row" failure={coldFailure} retry={retry} />;
    if (!isSettled) return <ReadLoadingStatus name={routinesRead.name} size="row" />;
    return items.length === 0 && <InfoPaneEmptyCopy>{say(text.empty)}</InfoPaneEmptyCopy>;
  }
  return (
    <>
      {items.length > 0 && (
        <InfoPaneCardList ref={cardRef} labelledBy={labelledBy}>
          {items.map(rowOf)}
        </InfoPaneCardList>
      )}
      {status()}
    </>
  );
}

/** The list in the info pane. It has no heading, since the tab names it. */
export function RoutinesTab({ agent }: { agent: AgentRow }) {
  const say = useTranslate();
  const headingId = useId();
  return (
    <section className="tamb-routines-section">
      <h3 id={headingId} hidden>
        {say(text.routines)}
      </h3>
      <BotRoutinesList agent={agent} labelledBy={headingId} shows="upcoming" />
    </section>
  );
}

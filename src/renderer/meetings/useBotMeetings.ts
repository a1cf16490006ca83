import { useEffect } from 'react';
import type { BotMeetings } from '../../contracts/host/meetings.ts';
import { shownValue } from '../../foundation/resources/readState.ts';
import { isOver } from '../client/channels/botMeetings.ts';
import { useFeatureGateState } from '../client/experiments/featureGates.ts';
import { settleRead } from '../client/reads/readSource.ts';
import { type ReadView, shownValueOf } from '../client/reads/readView.tsx';
import { useStoreRead } from '../client/reads/useStoreRead.ts';
import { type AgentRow, isServerHosted } from '../client/roster/agentRow.ts';
import { useClient } from '../client/useClient.tsx';
import { useStore, useStoreSelector } from '../platform/stores/useStoreSelector.ts';
import { text } from './messages.ts';

const definition = { name: 'bot-meetings', copy: text.readFailed };
const nothing = () => {};

/** Until the host has the user's gates, it knows of no meetings, and that answer would stay. */
const useMeetingsGate = () => useFeatureGateState('tamb_pitman');

/** Only Bots on the server go to meetings. For other Bots, nothing is read. */
export function useBotMeetings(agent: AgentRow): ReadView<BotMeetings> {
  const { botMeetings } = useClient();
  const slot = useStore(botMeetings.accountSlot);
  const canMeet = useMeetingsGate() === 'on' && isServerHosted(agent) && !agent.isGroup;
  const store = canMeet ? botMeetings.entryFor(agent.id, slot) : null;
  useEffect(() => void store?.load(), [store]);
  return useStoreRead(definition, store?.snapshots ?? null, store?.refresh ?? nothing);
}

/** The meetings that the Bot is in, and those to come. */
export function useCurrentAndUpcomingMeetings(agent: AgentRow): BotMeetings['meetings'] {
  const known = shownValueOf(useBotMeetings(agent));
  return known?.visible ? known.meetings.filter((meeting) => !isOver(meeting)) : [];
}

/** Undefined while the list is on its way. One that can't be read counts as empty. */
export function useHasAnyMeetings(agent: AgentRow): boolean | undefined {
  const { state } = settleRead(useBotMeetings(agent).source);
  const known = shownValue(state);
  if (known) return known.visible && known.meetings.length > 0;
  return state.status === 'loading' ? undefined : false;
}

/** Whether the Bot's meetings have a tab. If the Bot is known to have had some, the tab is there from the start. */
export function useHasMeetingsTab(agent: AgentRow): boolean {
  const known = shownValueOf(useBotMeetings(agent));
  const wasSeen = useStoreSelector(useClient().uiState.meetingSeenAgentIds, (ids) => ids.includes(agent.id));
  const mayMeet = useMeetingsGate() !== 'off' && isServerHosted(agent);
  return known ? known.visible && known.meetings.length > 0 : wasSeen && mayMeet;
}

import { normalizeSessionId } from '../../../foundation/model/bots/sessionIds.ts';
import type { AgentRow } from '../roster/agentRow.ts';

export const MULTIPLAYER_GATE = 'orvo_bot_multiplayer';

export type SessionFacts = Pick<AgentRow, 'viewerIsOwner' | 'viewerSessionId'>;

export interface ViewedSessionInputs {
  isMultiplayerSessionsEnabled: boolean;
  isSelectedAgent: boolean;
  viewerIsOwner: boolean;
  viewerSessionId: string | null | undefined;
  selectedSessionId: string;
}

/** The session that the user reads and writes to. Members of a shared Bot each have one of their own. */
function viewedSessionIdOf(inputs: ViewedSessionInputs): string {
  if (inputs.isSelectedAgent && inputs.selectedSessionId !== '') return inputs.selectedSessionId;
  return inputs.isMultiplayerSessionsEnabled ? agentSessionIdOf(inputs) : '';
}

/** The user's own session with a Bot, whatever is selected. */
export const agentSessionIdOf = (
  agent: Partial<Pick<ViewedSessionInputs, 'viewerIsOwner' | 'viewerSessionId'>> | undefined,
): string => (agent?.viewerIsOwner === false ? normalizeSessionId(agent.viewerSessionId) : '');

/**
 * The session for a prompt that comes from outside the conversation. Without it, a teammate's Bot would take the prompt
 * for its owner's.
 */
export const mainSessionId = (
  { experiments, roster }: Pick<AddressedSessionDeps, 'experiments' | 'roster'>,
  agentId: string,
): string => (experiments.isGateOn(MULTIPLAYER_GATE) ? agentSessionIdOf(roster.agentNow(agentId)) : '');

export interface AddressedSessionDeps {
  experiments: { isGateOn(gate: string): boolean };
  roster: { agentNow(id: string): SessionFacts | undefined };
  selection: { readCurrentAgentId(): string | null; readCurrentSessionId(): string };
}

/** The viewed session as it is now, for stores. */
export function addressedSessionId(
  { experiments, roster, selection }: AddressedSessionDeps,
  agentId: string,
): string {
  const agent = roster.agentNow(agentId);
  return viewedSessionIdOf({
    isMultiplayerSessionsEnabled: experiments.isGateOn(MULTIPLAYER_GATE),
    isSelectedAgent: agentId === selection.readCurrentAgentId(),
    viewerIsOwner: agent?.viewerIsOwner !== false,
    viewerSessionId: agent?.viewerSessionId,
    selectedSessionId: selection.readCurrentSessionId(),
  });
}

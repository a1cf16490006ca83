import { parseAgentId } from '../../foundation/model/bots/agentId.ts';
import { normalizeSessionId } from '../../foundation/model/bots/sessionIds.ts';
import type {
  OrvoBotTranscriptWatchAgentState,
  OrvoBotTranscriptWatchFrame,
} from '../../proto/duzaziru/v1/transcripts_pb.js';
import type { ServerAgentState } from '../../contracts/coordinator/pageEvents.ts';
import type { TailSurroundings } from '../routing/ports.ts';
import { type AgentSession, aggregateAgentLiveState, sessionOf } from './liveState.ts';
import { mapAgentSidebarState } from './sidebarState.ts';
import { mapTurnFailure } from './turnFailure.ts';
import { mapBoxState, mapComputerAction, mapPageTitleChange, mapRosterChange } from './watchChanges.ts';

/** What a turn may have changed between two watches. */
const MISSED_FAMILIES = ['agentTasks', 'automations', 'subagents'];

/** Tells the pages what the backend's watch brings beside transcripts. */
export function createWatchEvents(
  out: Pick<TailSurroundings, 'forwardState' | 'refresh' | 'post'>,
): (frame: OrvoBotTranscriptWatchFrame['frame']) => void {
  /** The known sessions by Bot and id, since each frame may tell of one session only. */
  const sessions = new Map<string, Map<string, AgentSession>>();
  const lastMessageIds = new Map<string, string | undefined>();

  const takeAgentState = ({ live, client, snapshot }: OrvoBotTranscriptWatchAgentState) => {
    const states = new Map<string, ServerAgentState>();
    const stateOf = (agentId: string) => {
      const state = states.get(agentId) ?? { agentId };
      states.set(agentId, state);
      return state;
    };
    if (snapshot) {
      for (const agentId of sessions.keys()) stateOf(agentId).live = null;
      sessions.clear();
    }
    for (const state of live) {
      const agentId = parseAgentId(state.agentId);
      if (agentId === null) continue;
      const ofAgent = sessions.get(agentId) ?? new Map<string, AgentSession>();
      sessions.set(agentId, ofAgent.set(normalizeSessionId(state.sessionId), sessionOf(state)));
      stateOf(agentId).live = aggregateAgentLiveState(ofAgent);
    }
    for (const state of client) {
      const agentId = parseAgentId(state.agentId);
      if (agentId === null) continue;
      stateOf(agentId).client = mapAgentSidebarState(state);
      // The watch is opened anew for each new conversation, and what it would have told in between is not repeated.
      if (snapshot && lastMessageIds.has(agentId) && lastMessageIds.get(agentId) !== state.lastMessageId)
        out.refresh(agentId, MISSED_FAMILIES);
      lastMessageIds.set(agentId, state.lastMessageId);
    }
    states.forEach(out.forwardState);
  };

  return (frame) => {
    switch (frame.case) {
      case 'agentState':
        return takeAgentState(frame.value);
      case 'agentStateChanged': {
        const agentId = parseAgentId(frame.value.agentId);
        return agentId === null ? undefined : out.refresh(agentId, frame.value.families);
      }
      case 'computerActions': {
        const actions = frame.value.actions.filter((action) => parseAgentId(action.agentId) !== null);
        return out.post('computer-actions', { actions: actions.map(mapComputerAction) });
      }
      case 'rosterChanged':
        return out.post('server-roster-changed', mapRosterChange(frame.value));
      case 'turnFailed': {
        const failure = mapTurnFailure(frame.value);
        return failure ? out.post('turn-failed', failure) : undefined;
      }
      case 'boxState':
        return frame.value.state ? out.post('box-state', mapBoxState(frame.value.state)) : undefined;
      case 'pageTitleChanged': {
        const change = mapPageTitleChange(frame.value);
        return change ? out.post('page-title-changed', change) : undefined;
      }
      default:
        return undefined;
    }
  };
}

import { parseAgentId } from '../../foundation/model/bots/agentId.ts';
import { isOneOf, isUnknownRecord } from '../../foundation/validate/records.ts';
import { type GatewayEvent, transcriptReplicaKeyPrefix } from '../../contracts/coordinator/gatewayWire.ts';
import {
  type PageEventFamily,
  type PageEvents,
  FORWARDED_CHANNELS,
} from '../../contracts/coordinator/pageEvents.ts';
import type { AgentHarnessTracker } from './harnessTracker.ts';
import { isCompleteRoster, type RosterOrder } from './rosterOrder.ts';
import type { SlotAgents } from './slotAgents.ts';

export type PostToPages = <Family extends PageEventFamily>(
  family: Family,
  payload: PageEvents[Family],
) => void;

export interface GatewayEventRoutingDeps {
  tracker: AgentHarnessTracker;
  order: RosterOrder;
  agents: SlotAgents;
  post: PostToPages;
  noteRoster(agents: unknown, options?: { isWhole: boolean }): void;
  noteCompleteRoster(): void;
  /** Roster events were missed, so the roster has to be read. */
  catchUpWithRoster(): void;
  /** Whether the backend answers for the transcripts of all Bots. */
  isServerTailActive(): boolean;
}

type Payload = Record<string, unknown>;

/** Takes the gateway's events, in the order of their arrival, to the pages. */
export function createGatewayEventRouting(deps: GatewayEventRoutingDeps): (event: GatewayEvent) => void {
  const { tracker, order, agents, post } = deps;

  /** The replica that an event belongs to names the Bot more surely than the event itself. */
  const placeTranscriptEvent = (payload: Payload): [event: Payload, agentId: unknown] => {
    const member = payload.type === 'snapshot' ? 'activeAgentId' : 'agentId';
    const named = agentOfReplica(payload.ordered);
    if (named !== null) return [payload[member] === named ? payload : { ...payload, [member]: named }, named];
    if (payload.type === 'snapshot') return [payload, payload.activeAgentId];
    return [payload, payload.agentId ?? agents.current ?? agents.opening ?? agents.gatewayActive];
  };

  const routeTranscript = (payload: unknown) => {
    const [event, agentId] = isUnknownRecord(payload) ? placeTranscriptEvent(payload) : [payload, null];
    tracker.noteGatewaySession({ activeAgentId: agentId });
    const shown = tracker.gatewayTranscript(event, { legacyServerActive: deps.isServerTailActive() });
    if (!isUnknownRecord(shown)) return;
    agents.current = parseAgentId(agentId) ?? agents.current;
    post('transcript', shown);
  };

  const routeRoster = (event: Payload) => {
    if (order.checkSnapshot(event) === 'accepted') {
      agents.adoptActiveOf(event.agents);
      deps.noteRoster(event.agents, { isWhole: isCompleteRoster(event) });
    }
    if (isCompleteRoster(event)) deps.noteCompleteRoster();
    post('agents-event', { kind: 'agents', event } as PageEvents['agents-event']);
  };

  const routeUpsert = (event: Payload) => {
    const verdict = order.checkUpsert(event);
    if (verdict === 'accepted') {
      if (event.ordered !== undefined) agents.current = parseAgentId(event.activeAgentId) ?? agents.current;
      deps.noteRoster([event.agent]);
    }
    if (verdict === 'gap') deps.catchUpWithRoster();
    post('agents-event', { kind: 'agent-upserted', event } as PageEvents['agents-event']);
  };

  return ({ channel, payload }) => {
    if (channel === 'transcript') return routeTranscript(payload);
    if (channel === 'agents' || channel === 'agent-upserted') {
      const event = isUnknownRecord(payload) ? payload : {};
      if (typeof event.activeAgentId === 'string') agents.gatewayActive = parseAgentId(event.activeAgentId);
      return channel === 'agents' ? routeRoster(event) : routeUpsert(event);
    }
    if (!isOneOf(FORWARDED_CHANNELS, channel)) return;
    if (channel === 'agents-automation' && isUnknownRecord(payload)) {
      const agentId = parseAgentId(payload.agentId);
      if (agentId !== null) tracker.noteBoxAutomationRows(agentId);
    }
    post(channel, payload as PageEvents[typeof channel]);
  };
}

function agentOfReplica(ordered: unknown): string | null {
  const key = isUnknownRecord(ordered) ? ordered.replicaKey : undefined;
  if (typeof key !== 'string' || !key.startsWith(transcriptReplicaKeyPrefix)) return null;
  // A session's name follows after a slash.
  return parseAgentId(key.slice(transcriptReplicaKeyPrefix.length).split('/', 1)[0]);
}

import type { NudgeKind } from '../../foundation/voice-call/itemSeeding.ts';
import type { OrderedStamp } from './gatewayWire.ts';
import type { AgentLiveState, AgentSidebarState } from './serverAgentState.ts';
import type { TurnFailureRecord } from './turnFailureRecord.ts';
import type { ComputerAction, PageChange, ServerBoxState, ServerRosterChange } from './watchChanges.ts';

/** One Bot of the roster as box and backend give it; the pages know the rest of its fields. */
export interface RosterRow {
  id: string;
  harness?: string;
  isActive?: boolean;
  [field: string]: unknown;
}

/** The payload of each event that pages receive, by family. */
export interface PageEvents {
  /** An entry came, changed or went, or a transcript begins anew. */
  transcript: Record<string, unknown>;
  'agents-event':
    | {
        kind: 'agents';
        event: {
          agents: RosterRow[];
          activeAgentId?: string;
          ordered?: OrderedStamp;
          coverage?: { kind: string };
        };
      }
    | { kind: 'agent-upserted'; event: { agent: RosterRow; activeAgentId?: string; ordered?: OrderedStamp } };
  /** Read for a page that has just come; `isNewestRoster` is false when a whole roster overtook it. */
  'agents-roster-seed': { agents: RosterRow[]; isNewestRoster: boolean };

  /** Whether events of the box arrive. After a gap, what may have been missed has to be looked at again. */
  'gateway-stream': {
    isLive: boolean;
    /** Events don't arrive because the box sleeps. */
    isAsleep?: true;
    /** The box's address is unknown: the backend can't be reached, or refuses. */
    isWayUnknown?: true;
  };
  /** A call that a person waits for wakes the box. */
  'box-waking': Record<string, never>;
  /** The side that answers for the transcripts of Bots in the box. */
  'transcript-source': { source: 'gateway' | 'server' };
  /** Whether the backend tells of its Bots, pages and settings. What it would have told in a gap is never repeated. */
  'server-feed': { isLive: boolean; isAfterGap?: true };

  /** What a Bot of the backend does, and how it stands in the sidebar. `live` null: nothing is known any more. */
  'server-agent-state': ServerAgentState;
  /** The same for team Bots that aren't in the user's roster. */
  'team-agent-state': ServerAgentState;
  'turn-failed': TurnFailureRecord;
  'server-roster-changed': ServerRosterChange;
  'page-title-changed': PageChange;
  'box-state': ServerBoxState;

  'automations-changed': { agentId: string };
  'agents-automation': { agentId: string; automations: unknown };
  'agent-workflows': { agentId: string; workflows: unknown };
  'bot-skills-changed': { agentId: string };
  'bot-secrets-changed': { agentId: string };
  'agent-tasks-changed': { agentId: string };
  'agent-meetings-changed': { agentId: string };
  'library-docs-changed': { agentId: string };
  subagents: { parentAgentId: string; subagents: unknown };

  /** What a Bot's work has to say on its call. */
  'voice-call-nudge': { agentId: string; callId: string; kind: NudgeKind; update: string };
  'forever-box-status': Record<string, unknown>;
  'computer-actions': { actions: ComputerAction[] };
}
export type PageEventFamily = keyof PageEvents;

export interface ServerAgentState {
  agentId: string;
  live?: AgentLiveState | null;
  client?: AgentSidebarState;
}

/** Channels of the gateway's stream that go to the pages as they are, under the same name. */
export const FORWARDED_CHANNELS = [
  'automations-changed',
  'agents-automation',
  'agent-workflows',
  'bot-skills-changed',
  'bot-secrets-changed',
  'agent-tasks-changed',
  'agent-meetings-changed',
  'library-docs-changed',
  'subagents',
  'voice-call-nudge',
  'forever-box-status',
  'computer-actions',
] as const satisfies readonly PageEventFamily[];

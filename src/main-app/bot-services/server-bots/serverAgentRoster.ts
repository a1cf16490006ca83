import type { ServerAgent, ServerRoster } from '../../../contracts/host/serverRoster.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import type { LogServerRosterReads } from './rosterReadLog.ts';

/** The Bots that live on the server, of one account in one team. */
export interface ServerAgentRoster {
  /** Asks the backend only when the last answer isn't fresh any more. */
  read(): Promise<ServerRoster>;
  /** Marks every answer that was asked for before this call as stale. */
  noteRosterChanged(): void;
  applyAgentUpsert(agent: ServerAgent): void;
  /** The Bot is deleted, for good. The backend may go on listing it for a while. */
  applyAgentRemoval(agentId: string): void;
}

const FRESH_FOR_MS = 30_000;

export function createServerAgentRoster(deps: {
  read(): Promise<ServerRoster>;
  now(): number;
  logRead?: LogServerRosterReads | undefined;
}): ServerAgentRoster {
  const removed = new Set<string>();
  let fresh: { reading: ServerRoster; untilMs: number } | null = null;
  /** Its answer may be older than the upserts that came while it was on the way. */
  let flight: { answer: Promise<ServerRoster>; upserts: ServerAgent[] } | null = null;

  const startFlight = () => {
    const upserts: ServerAgent[] = [];
    const land = async () => {
      try {
        const listed = await deps.read();
        const reading = upserts.reduce(mergeServerAgent, listed);
        if (flight?.upserts === upserts) fresh = { reading, untilMs: deps.now() + FRESH_FOR_MS };
        return reading;
      } finally {
        if (flight?.upserts === upserts) flight = null;
      }
    };
    return { answer: land(), upserts };
  };

  const current = async (): Promise<ServerRoster> => {
    const startedAt = deps.now();
    const isFresh = fresh !== null && startedAt < fresh.untilMs;
    const note = (status: ServerRoster['status'] | null) =>
      deps.logRead?.({ from: isFresh ? 'cache' : 'backend', status, tookMs: deps.now() - startedAt });
    try {
      const reading = fresh && isFresh ? fresh.reading : await (flight ??= startFlight()).answer;
      note(reading.status);
      return reading;
    } catch (error) {
      note(null);
      throw error;
    }
  };
  const read = async (): Promise<ServerRoster> => {
    const reading = await current();
    if (reading.status !== 'ready') return reading;
    return { ...reading, agents: reading.agents.filter(({ id }) => !removed.has(id)) };
  };
  const noteRosterChanged = () => {
    fresh = null;
    flight = null;
  };

  return {
    read,
    noteRosterChanged,
    applyAgentUpsert(agent) {
      if (removed.has(agent.id)) return;
      flight?.upserts.push(agent);
      if (fresh?.reading.status !== 'ready') return;
      const isNew = !fresh.reading.agents.some(({ id }) => id === agent.id);
      fresh.reading = mergeServerAgent(fresh.reading, agent);
      // Only the listing says how a team's Bot stands with Slack.
      if (!isNew || agent.visibility !== 'team') return;
      noteRosterChanged();
      read().catch((error: unknown) => reportDesktopEdgeFailure('server-roster', 'relist', error));
    },
    applyAgentRemoval: (agentId) => void removed.add(agentId),
  };
}

function mergeServerAgent(reading: ServerRoster, agent: ServerAgent): ServerRoster {
  if (reading.status !== 'ready') return reading;
  const old = reading.agents.find(({ id }) => id === agent.id);
  if (!old) return { ...reading, agents: [...reading.agents, agent] };
  if (old.updatedAt > agent.updatedAt) return reading;
  const { slackStatus, slackWorkspaceName, visibility } = old;
  const merged = {
    ...withoutAbsent({ botAutoReview: old.botAutoReview }),
    ...agent,
    ...(visibility !== undefined &&
      visibility === agent.visibility &&
      withoutAbsent({ slackStatus, slackWorkspaceName })),
  };
  return { ...reading, agents: reading.agents.map((held) => (held === old ? merged : held)) };
}

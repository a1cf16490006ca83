import type { Clock } from '../../foundation/clock.ts';
import type { PageEvents, ServerAgentState } from '../../contracts/coordinator/pageEvents.ts';
import { withdrawnLiveState } from '../../contracts/coordinator/withdrawnLiveState.ts';
import type { ConnectedWatch } from './ports.ts';

export interface ServerFeedOptions {
  /** Whether the Bot is in the user's own roster. */
  isRequired(agentId: string): boolean;
  postRequired(state: ServerAgentState): void;
  postTeam(state: ServerAgentState): void;
  postServerFeed(feed: PageEvents['server-feed']): void;
  clock: Clock;
}

/** The pages have just read everything. To read it twice at each start would cost more than it finds. */
const START_MS = 5_000;

export interface ServerFeedForwarder {
  forward(state: ServerAgentState): void;
  /**
   * Called after a change of the roster: withdraws each Bot from the side, own or team, that it no longer belongs to.
   */
  withdrawUnrequired(): void;
  noteWatchConnected(watch: ConnectedWatch): void;
  noteWatchDisconnected(watch: { streamId: string }): void;
  isLive(): boolean;
  /** Tells everything again, for a page that has just come. */
  repeat(): void;
}

/** Passes what the backend's watch says about Bots to the pages, and withdraws the Bots' work once no watch is open. */
export function createServerFeedForwarder(options: ServerFeedOptions): ServerFeedForwarder {
  const { isRequired, postServerFeed, clock } = options;
  const own = createSide(isRequired, options.postRequired);
  const team = createSide((agentId) => !isRequired(agentId), options.postTeam);
  const sides = [own, team];
  const watches = new Set<string>();
  let newsMissedFrom = clock.monotonicNow() + START_MS;
  const isLive = () => watches.size > 0;
  return {
    isLive,
    forward: (state) => sides.forEach((side) => side.forward(state, isLive())),
    withdrawUnrequired() {
      own.withdraw((agentId) => !isRequired(agentId));
      // The backend may tell of a new Bot before the roster does, and doesn't say it again.
      for (const state of team.withdraw(isRequired)) own.forward(state, isLive());
    },
    noteWatchConnected({ streamId, isAfterSilence = false }) {
      const isFirst = !isLive();
      watches.add(streamId);
      const isAfterGap = isAfterSilence || (isFirst && clock.monotonicNow() >= newsMissedFrom);
      if (isFirst || isAfterGap) postServerFeed({ isLive: true, ...(isAfterGap && { isAfterGap }) });
    },
    noteWatchDisconnected({ streamId }) {
      if (!watches.delete(streamId) || isLive()) return;
      newsMissedFrom = clock.monotonicNow();
      sides.forEach((side) => side.noteSilence());
      postServerFeed({ isLive: false });
    },
    repeat: () => sides.forEach((side) => side.repeat()),
  };
}

function createSide(accepts: (agentId: string) => boolean, post: (state: ServerAgentState) => void) {
  const told = new Map<string, ServerAgentState>();
  return {
    forward(state: ServerAgentState, isLive: boolean) {
      if (!isLive || !accepts(state.agentId)) return;
      // A state may come without `live` or without `client`.
      told.set(state.agentId, { ...told.get(state.agentId), ...state });
      post(state);
    },
    /** Withdraws what was told about some Bots, and returns it. */
    withdraw(concerns: (agentId: string) => boolean): ServerAgentState[] {
      const withdrawn = [...told.values()].filter(({ agentId }) => concerns(agentId));
      for (const { agentId } of withdrawn) {
        told.delete(agentId);
        post({ agentId, live: null });
      }
      return withdrawn;
    },
    /** Withdraws the Bots' work. What is left of the states is kept for pages that come later. */
    noteSilence() {
      for (const [agentId, state] of told) {
        if (!state.live) continue;
        const live = withdrawnLiveState(state.live);
        told.set(agentId, { ...state, live });
        post({ agentId, live });
      }
    },
    repeat: () => told.forEach(post),
  };
}

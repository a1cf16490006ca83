import type { ServerAgentState } from '../contract/pageEvents.ts';

export interface ServerFeedOptions {
  /** Whether the Bot stands in the user's own roster. */
  isRequired(agentId: string): boolean;
  postRequired(state: ServerAgentState): void;
  postTeam(state: ServerAgentState): void;
  postServerFeed(feed: { isLive: boolean }): void;
}

export interface ServerFeedForwarder {
  forward(state: ServerAgentState): void;
  /** Takes back what was told of Bots that have moved to the other side. */
  withdrawUnrequired(): void;
  withdrawAll(): void;
  noteWatchConnected(watch: { streamId: string }): void;
  noteWatchDisconnected(watch: { streamId: string }): void;
  isLive(): boolean;
  /** Tells everything again, for a page that has just come. */
  repeat(): void;
}

/** Brings what the backend's watch tells of Bots to the pages, and takes it back once nobody watches any more. */
export function createServerFeedForwarder(options: ServerFeedOptions): ServerFeedForwarder {
  const { isRequired, postServerFeed } = options;
  const sides = [
    createSide(isRequired, options.postRequired),
    createSide((agentId) => !isRequired(agentId), options.postTeam),
  ];
  const watches = new Set<string>();
  const isLive = () => watches.size > 0;
  const withdrawAll = () => sides.forEach((side) => side.withdraw(() => true));
  return {
    isLive,
    forward: (state) => sides.forEach((side) => side.forward(state, isLive())),
    withdrawUnrequired: () => sides.forEach((side) => side.withdraw((agentId) => !side.accepts(agentId))),
    withdrawAll,
    noteWatchConnected({ streamId }) {
      const isFirst = !isLive();
      watches.add(streamId);
      if (isFirst) postServerFeed({ isLive: true });
    },
    noteWatchDisconnected({ streamId }) {
      if (!watches.delete(streamId) || isLive()) return;
      withdrawAll();
      postServerFeed({ isLive: false });
    },
    repeat: () => sides.forEach((side) => side.repeat()),
  };
}

function createSide(accepts: (agentId: string) => boolean, post: (state: ServerAgentState) => void) {
  const told = new Map<string, ServerAgentState>();
  return {
    accepts,
    forward(state: ServerAgentState, isLive: boolean) {
      if (!isLive || !accepts(state.agentId)) return;
      // A state may bring only one of its halves.
      told.set(state.agentId, { ...told.get(state.agentId), ...state });
      post(state);
    },
    withdraw(concerns: (agentId: string) => boolean) {
      for (const agentId of [...told.keys()].filter(concerns)) {
        told.delete(agentId);
        post({ agentId, live: null });
      }
    },
    repeat: () => told.forEach(post),
  };
}

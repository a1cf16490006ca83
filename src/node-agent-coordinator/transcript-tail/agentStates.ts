import { randomUUID } from 'node:crypto';
import type { Clock } from '../../foundation/clock.ts';
import { normalizeSessionId } from '../../foundation/model/bots/sessionIds.ts';
import { type OrderedStamp, transcriptReplicaKeyOf } from '../../contracts/coordinator/gatewayWire.ts';
import type { AgentState, Change } from './agentState.ts';
import { IDLE_STATE_AGE_MS, RETAINED_STATES } from './timing.ts';

/** All transcripts that are followed, and the order in which the pages hear of their changes. */
export interface AgentStates {
  /** Makes the state when there is none. */
  lookUp(agentId: string, sessionId?: string): AgentState;
  all(): AgentState[];
  /** False once the state was dropped. Work on it must then stop. */
  isCurrent(state: AgentState): boolean;
  drop(states: Iterable<AgentState>): void;
  /** Drops states that nobody has touched for long, and those over the limit, unless work on them is open. */
  evict(isSettled: (state: AgentState) => boolean): void;
  tell(state: AgentState, changes: readonly Change[]): void;
  /** Stamp of the last change that was told. */
  stampOf(state: AgentState): OrderedStamp;
  /** Forgets all rows. The next change carries the new epoch, which tells the pages to read again. */
  beginAnew(state: AgentState): void;
}

/** The key of a transcript's replica on the pages, and of its work here. */
export const transcriptKey = (agentId: string, sessionId?: string): string =>
  transcriptReplicaKeyOf({ agentId, sessionId: normalizeSessionId(sessionId) });

export const newestFirst = (states: Iterable<AgentState>): AgentState[] =>
  [...states].toSorted((one, other) => other.lastTouchedAt - one.lastTouchedAt);

export function createAgentStates(deps: {
  clock: Clock;
  post(event: Record<string, unknown>): void;
  log(line: string): void;
}): AgentStates {
  const { clock, post, log } = deps;
  const states = new Map<string, AgentState>();
  /** Pages may remember the epochs of a coordinator that ended. */
  const life = randomUUID().slice(0, 8);
  let epochCounter = 0;

  const stampOf = ({ replicaKey, epochBump, counter }: AgentState): OrderedStamp => ({
    replicaKey,
    epoch: `${life}-${epochBump}`,
    sequence: counter,
  });
  const closeEpoch = ({ epochBump }: AgentState) => {
    epochCounter = Math.max(epochCounter, epochBump + 1);
  };
  const drop = (dropped: Iterable<AgentState>) => {
    for (const state of dropped) {
      closeEpoch(state);
      state.bodyRetry.timer?.dispose();
      states.delete(state.replicaKey);
    }
  };

  return {
    lookUp(agentId, sessionId) {
      const replicaKey = transcriptKey(agentId, sessionId);
      const state = states.get(replicaKey) ?? {
        agentId,
        sessionId: normalizeSessionId(sessionId),
        replicaKey,
        isForegroundOpened: false,
        backgroundJoinedAt: null,
        lastTouchedAt: 0,
        generation: 0,
        stream: { kind: 'absent' },
        ...nothingKnown(epochCounter),
      };
      state.lastTouchedAt = clock.monotonicNow();
      states.set(replicaKey, state);
      return state;
    },
    all: () => [...states.values()],
    isCurrent: (state) => states.get(state.replicaKey) === state,
    drop,
    evict(isSettled) {
      const now = clock.monotonicNow();
      const evicted = newestFirst(states.values()).filter(
        (state, index) =>
          (index >= RETAINED_STATES || now - state.lastTouchedAt >= IDLE_STATE_AGE_MS) && isSettled(state),
      );
      if (evicted.length === 0) return;
      drop(evicted);
      log(
        `server transcript tail evicted ${evicted.length} settled agent state(s) holding ${rowCount(evicted)} row(s); ` +
          `${states.size} state(s) holding ${rowCount(states.values())} row(s) retained`,
      );
    },
    tell(state, changes) {
      for (const change of changes) {
        state.counter++;
        post({ ...change, agentId: state.agentId, ordered: stampOf(state) });
      }
    },
    stampOf,
    beginAnew(state) {
      closeEpoch(state);
      state.bodyRetry.timer?.dispose();
      Object.assign(state, nothingKnown(epochCounter));
      if (state.stream.kind === 'replaying') state.stream = { kind: 'replaying', through: 0n };
    },
  };
}

const nothingKnown = (epochBump: number) => ({
  isKnown: false,
  streamAckUpdatedSeq: 0n,
  rows: new Map() as AgentState['rows'],
  counter: 0,
  epochBump,
  windowFloorSeq: 0n,
  maxLiveSeq: 0n,
  needsRehydrate: false,
  isListedUpdatedSeqLocked: false,
  pendingBodies: new Map() as AgentState['pendingBodies'],
  provisional: new Map() as AgentState['provisional'],
  bodyRetry: { attempts: 0, missed: new Map(), timer: null } as AgentState['bodyRetry'],
});

const rowCount = (states: Iterable<AgentState>) =>
  [...states].reduce((count, { rows }) => count + rows.size, 0);

import type { Handle } from '../../foundation/clock.ts';
import { errorMessage } from '../../foundation/errors/errorText.ts';
import { createDelayPolicy } from '../../foundation/timing/delay.ts';
import { createTimerSlot, type TimerSlot } from '../../foundation/timing/timerSlot.ts';
import type { AgentState } from './agentState.ts';
import { catchUpWithRows } from './catchUpRows.ts';
import type { RowsBatches } from './rowsBatch.ts';
import { isOpen, type TailWork } from './tailWork.ts';

const LISTED_ROWS = 20;
const PERIOD_MS = 2_000;
const GRID_OFFSET_MS = 500;
const DURATION_MS = 60_000;

/** Reads the open chat's newest rows now and then, until a stream brings them. */
export interface CatchUp extends Handle {
  noteForeground(agentId: string): void;
  noteOpened(state: AgentState): void;
  noteFirstRead(state: AgentState, read: { background?: boolean }): void;
}

interface Join {
  state: AgentState;
  generation: number;
  joinedAt: number;
  highWater: bigint;
  timer: TimerSlot;
  stop: AbortController;
}

export function createCatchUp(work: TailWork, batches: RowsBatches): CatchUp {
  const { backend, states, queue, requires, log, timing } = work;
  const { clock } = timing;
  let foreground: string | null = null;
  let current: Join | null = null;
  let lastReadAt = Number.NEGATIVE_INFINITY;

  const end = (join: Join | null) => {
    join?.timer.dispose();
    join?.stop.abort();
    if (current === join) current = null;
  };

  const begin = (state: AgentState) => {
    end(current);
    current = {
      state,
      generation: state.generation,
      joinedAt: clock.monotonicNow(),
      highWater: 0n,
      timer: createTimerSlot(),
      stop: new AbortController(),
    };
    armOnGrid(current);
  };

  const isOver = ({ state, generation, joinedAt }: Join) =>
    !requires(state.agentId) ||
    state.agentId !== foreground ||
    state.generation !== generation ||
    !states.isCurrent(state) ||
    clock.monotonicNow() - joinedAt >= DURATION_MS;

  const arm = (join: Join, delayMs: number) =>
    join.timer.arm(
      createDelayPolicy({ name: 'transcript-catch-up', delayMs, clock }).arm(() => {
        join.timer.fired();
        void tick(join);
      }),
    );
  const armOnGrid = (join: Join) => {
    const elapsed = clock.monotonicNow() - join.joinedAt;
    const next = GRID_OFFSET_MS + PERIOD_MS * (Math.floor((elapsed - GRID_OFFSET_MS) / PERIOD_MS) + 1);
    arm(join, next - elapsed);
  };

  const tick = async (join: Join) => {
    if (join !== current) return;
    if (isOver(join)) return end(join);
    if (!isStreamed(join)) {
      const early = lastReadAt + PERIOD_MS - clock.monotonicNow();
      if (early > 0) return arm(join, early);
      lastReadAt = clock.monotonicNow();
      if (!(await readNewest(join))) return end(join);
    }
    if (join === current) armOnGrid(join);
  };

  /** False when further reads would gain nothing. */
  const readNewest = async (join: Join): Promise<boolean> => {
    const { state, stop } = join;
    const { agentId, sessionId } = state;
    try {
      const listing = await backend.list({ agentId, sessionId, limit: LISTED_ROWS }, stop.signal);
      return await queue.run(state.replicaKey, async () => {
        if (!listing.updatedSeqLocked || state.generation !== join.generation) return false;
        if (listing.generation !== state.generation) return listing.generation === 0;
        const isIdle = state.pendingBodies.size === 0 && !state.needsRehydrate;
        if (!isOpen(work, state, stop.signal) || !requires(agentId) || isStreamed(join) || !isIdle)
          return true;
        const { changes, highWater, isUnbroken } = catchUpWithRows(state, listing.entries, join.highWater);
        join.highWater = highWater;
        states.tell(state, changes);
        await batches.settle(state, stop.signal);
        return isUnbroken;
      });
    } catch (error) {
      if (!stop.signal.aborted) log(`server transcript catch-up read failed: ${errorMessage(error)}`);
      return false;
    }
  };

  return {
    noteForeground(agentId) {
      foreground = agentId;
    },
    noteOpened(state) {
      state.isForegroundOpened = true;
      if (state.backgroundJoinedAt === null) return;
      state.backgroundJoinedAt = null;
      begin(state);
    },
    noteFirstRead(state, { background }) {
      if (!state.isListedUpdatedSeqLocked) return;
      if (!background || state.isForegroundOpened) begin(state);
      else state.backgroundJoinedAt = clock.monotonicNow();
    },
    dispose: () => end(current),
  };
}

/** While a stream brings the rows, there is nothing to read. */
const isStreamed = ({ state }: Join) => state.stream.kind === 'live';

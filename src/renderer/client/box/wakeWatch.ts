import type { BoxHostPhase } from '../../../contracts/host/boxState.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { createTimerSlot } from '../../../foundation/timing/timerSlot.ts';
import type { ConnectionSnapshot } from './connection.ts';

const LONGEST_WAKE_MS = 90_000;

/**
 * A box that leaves its sleep can't be reached for a while before its events arrive. That is part of waking, and
 * counts as trouble only when it goes on for too long.
 */
export interface WakeWatch {
  isWaking: CellView<boolean>;
  /** A call has found the box asleep, and wakes it. */
  noteWake(): void;
  reset(): void;
  dispose(): void;
}

export function createWakeWatch(deps: {
  connection: CellView<
    Pick<ConnectionSnapshot, 'transport' | 'isStreamLive' | 'isBoxAsleep' | 'isWayUnknown'>
  >;
  hostPhase: CellView<BoxHostPhase>;
  clock: Clock;
}): WakeWatch {
  const { connection, hostPhase, clock } = deps;
  const isWaking = createCell(false, { name: 'box-waking' });
  const timer = createTimerSlot();
  const reset = () => {
    timer.clear();
    isWaking.set(false);
  };
  const lineNow = () => {
    const { transport, isStreamLive, isBoxAsleep, isWayUnknown } = connection.get();
    if (isStreamLive) return 'live';
    if (isWayUnknown) return 'lost';
    if (isBoxAsleep || !['settled', 'following'].includes(hostPhase.get())) return 'asleep';
    // A new coordinator has yet to find out that the box sleeps.
    return transport === 'connected' ? 'down' : 'untold';
  };
  let line = lineNow();
  const isOver = () => line === 'live' || line === 'lost';
  const noteWake = () => {
    if (isOver()) return;
    isWaking.set(true);
    timer.arm(createDelayPolicy({ name: 'box-wake', delayMs: LONGEST_WAKE_MS, clock }).arm(reset));
  };
  const look = () => {
    const before = line;
    line = lineNow();
    if (isOver()) reset();
    if (line === 'down' && before === 'asleep') noteWake();
  };
  const stops = [connection.subscribe(look), hostPhase.subscribe(look)];
  return {
    isWaking,
    noteWake,
    reset,
    dispose() {
      timer.dispose();
      for (const stop of stops) stop();
    },
  };
}

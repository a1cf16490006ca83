import type { Clock } from '../../../foundation/clock.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { createTimerSlot } from '../../../foundation/timing/timerSlot.ts';
import type { ConnectionSnapshot } from './connection.ts';

const USUALLY_BACK_MS = 2_500;
const USUALLY_OPEN_MS = 6_000;

type Lines = Pick<ConnectionSnapshot, 'transport' | 'isStreamLive' | 'isServerFeedLive' | 'isWayUnknown'>;

/**
 * A line that opens with the app, or that has just broken, as after the computer's sleep, is mostly up before anybody
 * needs to hear of it.
 */
export interface LineWatch {
  /** It is down, but not yet for long enough to count as trouble. */
  isSettling: CellView<boolean>;
  connect(): void;
  reset(): void;
  dispose(): void;
}

export function createLineWatch(
  name: 'isStreamLive' | 'isServerFeedLive',
  connection: CellView<Lines>,
  clock: Clock,
): LineWatch {
  const isSettling = createCell(false, { name: 'line-settling' });
  const timer = createTimerSlot();
  /** `starting`: the coordinator, which opens the lines, isn't there yet. */
  let phase: 'starting' | 'opening' | 'opened' = 'opened';
  let wasLive = connection.get()[name];
  const end = () => {
    timer.clear();
    phase = 'opened';
    isSettling.set(false);
  };
  const waitFor = (ms: number) => {
    isSettling.set(true);
    timer.arm(createDelayPolicy({ name: 'box-line', delayMs: ms, clock }).arm(end));
  };
  const open = () => {
    const lines = connection.get();
    if (lines[name]) return end();
    phase = lines.transport === 'connected' ? 'opening' : 'starting';
    waitFor(USUALLY_OPEN_MS);
  };
  const stop = connection.subscribe(() => {
    const lines = connection.get();
    const hasDropped = wasLive && !lines[name];
    wasLive = lines[name];
    if (wasLive) end();
    else if (hasDropped) waitFor(USUALLY_BACK_MS);
    // Without the backend nothing opens, however long one waits.
    else if (phase !== 'opened' && lines.isWayUnknown) end();
    else if (phase === 'starting' && lines.transport === 'connected') open();
  });
  return {
    isSettling,
    connect: open,
    reset: open,
    dispose() {
      timer.dispose();
      stop();
    },
  };
}

import { type Clock, elapsedMs, type Handle } from '../clock.ts';
import { type PolicyStopReport, policyStopReport } from '../timing/stopReport.ts';
import { createTimerSlot } from '../timing/timerSlot.ts';
import type { ParkPolicy } from './park.ts';

export interface Turn {
  timestampMs: number;
  /** Since the first turn, without the time spent parked. */
  elapsedMs: number;
  /** Counts from 0. */
  frame: number;
}

export type TurnRunStop =
  | { policyName: string; reason: 'cancelled' | 'done' }
  | { policyName: string; reason: 'run-failed'; cause: unknown };

/** `cancel` and `dispose` are the same. */
export interface TurnRun extends Handle {
  cancel(): void;
  readonly stopped: Promise<TurnRunStop>;
}

export interface TurnRunParameters {
  policyName: string;
  clock: Clock;
  park: ParkPolicy;
  report?: (report: PolicyStopReport) => void;
  /** Asks for one turn, which brings its time along. */
  request(take: (timestampMs: number) => void): Handle;
  /** Answers whether it wants another turn. */
  onTurn(turn: Turn): boolean;
}

/** Work done turn by turn. It rests while the page is parked, and goes on where it was. */
export function startTurnRun(parameters: TurnRunParameters): TurnRun {
  const { policyName, clock, park, report, request, onTurn } = parameters;
  const slot = createTimerSlot();
  const stopped = Promise.withResolvers<TurnRunStop>();
  let firstTimestampMs: number | null = null;
  let parkedSince: number | null = null;
  let parkedMs = 0;
  let frame = 0;

  const requestNext = () => {
    if (!park.parked) slot.arm(request(takeTurn));
  };

  const takeTurn = (timestampMs: number) => {
    slot.fired();
    firstTimestampMs ??= timestampMs;
    let wantsMore: boolean;
    try {
      wantsMore = onTurn({ timestampMs, elapsedMs: timestampMs - firstTimestampMs - parkedMs, frame });
    } catch (cause) {
      return stop({ policyName, reason: 'run-failed', cause });
    }
    frame += 1;
    if (wantsMore) requestNext();
    else stop({ policyName, reason: 'done' });
  };

  const subscriber = {
    park() {
      slot.clear();
      // Nothing has begun before the first turn, so no time can be lost.
      if (firstTimestampMs !== null) parkedSince = clock.monotonicNow();
    },
    resume() {
      if (parkedSince !== null) parkedMs += elapsedMs(parkedSince, clock.monotonicNow());
      parkedSince = null;
      requestNext();
    },
  };

  const stop = (record: TurnRunStop) => {
    if (!slot.dispose()) return;
    park.remove(subscriber);
    stopped.resolve(record);
    if (record.reason === 'run-failed') report?.(policyStopReport(record));
  };
  const cancel = () => stop({ policyName, reason: 'cancelled' });

  park.add(subscriber);
  requestNext();
  return { cancel, dispose: cancel, stopped: stopped.promise };
}

import { type Clock, type Handle, realClock } from '../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import type { JsonValue } from '../../../foundation/validate/json.ts';

/** A user has come upon something that was decided for them. */
export interface Exposure {
  kind: 'gate' | 'config' | 'experiment' | 'hydrated';
  name: string;
  /** The decision. */
  value: JsonValue;
  userId: string;
  atMs: number;
}

export type SendExposures = (exposures: readonly Exposure[]) => Promise<void>;

export interface ExposureLog {
  /** The same exposure counts once. */
  add(exposure: Omit<Exposure, 'atMs'>): void;
  flush(): Promise<void>;
  /** Forgets waiting exposures. Once their account has left, nobody can tell whether they may be sent. */
  drop(): void;
}

const FLUSH_MS = 10_000;

export function createExposureLog(
  send: SendExposures | null,
  { clock = realClock }: { clock?: Clock } = {},
): ExposureLog {
  const seen = new Set<string>();
  const waiting: Exposure[] = [];
  let timer: Handle | null = null;

  const takeWaiting = () => {
    timer?.dispose();
    timer = null;
    return waiting.splice(0);
  };
  const flush = async () => {
    const exposures = takeWaiting();
    // A failed send is let go: statistics can do without some exposures.
    if (exposures.length > 0) await send?.(exposures).catch(() => {});
  };
  return {
    add(exposure) {
      const key = JSON.stringify(exposure);
      if (!send || seen.has(key)) return;
      seen.add(key);
      waiting.push({ ...exposure, atMs: clock.now() });
      timer ??= createDelayPolicy({ name: 'experiment-exposures', delayMs: FLUSH_MS, clock }).arm(
        () => void flush(),
      );
    },
    flush,
    drop: () => void takeWaiting(),
  };
}

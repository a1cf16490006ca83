import type { Clock, Handle } from '../../../foundation/clock.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';

export interface ExpiringItem {
  id: string;
  timestampMs?: number;
}

/** Lets signs of work lapse: at a fixed age, or soon after the run that they belong to. */
export interface ExpiringItemSet {
  released: CellView<ReadonlySet<string>>;
  /** Without items, no timer is left. */
  observe(items: readonly ExpiringItem[], isRunning: boolean): void;
}

const MAX_AGE_MS = 60_000;
const SETTLE_AGE_MS = 1_500;

export function createExpiringItemSet(clock: Clock): ExpiringItemSet {
  const released = createCell<ReadonlySet<string>>(new Set(), { name: 'expired-items' });
  const tracked = new Map<string, { phase: 'unstarted' | 'running' | 'settling'; timer: Handle }>();

  const remainingMs = ({ timestampMs }: ExpiringItem) =>
    timestampMs === undefined ? MAX_AGE_MS : Math.min(MAX_AGE_MS, timestampMs + MAX_AGE_MS - clock.now());
  const forget = (id: string) => {
    tracked.get(id)?.timer.dispose();
    tracked.delete(id);
  };
  const release = (id: string) => {
    forget(id);
    released.update((before) => new Set(before).add(id));
  };
  const track = (id: string, phase: 'unstarted' | 'running' | 'settling', delayMs: number) => {
    forget(id);
    tracked.set(id, {
      phase,
      timer: createDelayPolicy({ name: 'working-line-item', delayMs: Math.max(0, delayMs), clock }).arm(() =>
        release(id),
      ),
    });
  };

  function observeItem(item: ExpiringItem, isRunning: boolean) {
    const { id } = item;
    const known = tracked.get(id);
    const leftMs = remainingMs(item);
    if (!known) return leftMs <= 0 ? release(id) : track(id, isRunning ? 'running' : 'unstarted', leftMs);
    if (isRunning && known.phase === 'settling') track(id, 'running', leftMs);
    else if (isRunning) known.phase = 'running';
    else if (known.phase === 'running') track(id, 'settling', Math.min(SETTLE_AGE_MS, leftMs));
  }

  return {
    released,
    observe(items, isRunning) {
      for (const id of tracked.keys()) if (!items.some((item) => item.id === id)) forget(id);
      for (const item of items) if (!released.get().has(item.id)) observeItem(item, isRunning);
    },
  };
}

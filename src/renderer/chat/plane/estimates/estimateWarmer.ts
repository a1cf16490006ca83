import type { Clock } from '../../../../foundation/clock.ts';
import type { Stop } from '../../../../foundation/ports/listeners.ts';
import { createCell } from '../../../../foundation/resources/cell.ts';
import { createStepPolicy } from '../../../../foundation/page/step.ts';

const SCROLL_QUIET_MS = 150;
const SETTLE_QUIET_MS = 60;
const SLICE_MS = 5;

export interface WarmUp<Row> {
  target: string | null;
  warmRow(row: Row): void;
  rowKey(row: Row): string;
  scrollElement: HTMLElement | null;
}

/**
 * A new width needs a new estimate for every row. The plane stays with the measurement key that it has committed
 * while this makes them, in slices and only while nothing scrolls or resizes; `warmed` then names the new key.
 */
export class TranscriptEstimateWarmer<Row> {
  readonly warmed = createCell<string | null>(null, { name: 'chat.transcript-estimate-warm' });
  readonly #clock: Clock;
  #committed: { key: string | null; signature: string; rows: readonly Row[] } | undefined;
  #pass: { target: string; rowKeys: Set<string> } | undefined;
  #scrolledAtMs = -Infinity;
  #changedAtMs = -Infinity;
  #widthPx: number | undefined;

  constructor(clock: Clock) {
    this.#clock = clock;
  }

  choose(candidate: string | null, current: string | null, signature: string): string | null {
    const committed = this.#committed;
    const waits =
      committed?.key && candidate !== null && candidate !== current && signature === committed.signature;
    return waits ? committed.key : candidate;
  }

  commit(key: string | null, signature: string, rows: readonly Row[]): void {
    this.#committed = { key, signature, rows };
  }

  armFor(warmUp: WarmUp<Row>): () => Stop | undefined {
    return () => {
      const { target, scrollElement } = warmUp;
      if (target === null) return undefined;
      const committedKey = this.#committed?.key ?? null;
      if (target === committedKey) this.#pass = undefined;
      if (committedKey === null || target === committedKey || target === this.warmed.get()) return undefined;
      if (this.#pass?.target !== target) {
        this.#pass = { target, rowKeys: new Set() };
        this.#changedAtMs = this.#clock.monotonicNow();
      }
      const { rowKeys } = this.#pass;
      const stopWatching = scrollElement && this.#watch(scrollElement);
      const policy = createStepPolicy({ name: 'chat-transcript-estimate-warm', clock: this.#clock });
      const run = policy.arm(() => this.#step(warmUp, rowKeys));
      return () => {
        run.cancel();
        stopWatching?.();
      };
    };
  }

  #watch(element: HTMLElement): Stop {
    const onScroll = () => (this.#scrolledAtMs = this.#clock.monotonicNow());
    const observer = new ResizeObserver(([entry]) => {
      if (entry?.contentRect.width !== this.#widthPx) this.#changedAtMs = this.#clock.monotonicNow();
      this.#widthPx = entry?.contentRect.width;
    });
    observer.observe(element);
    element.addEventListener('scroll', onScroll, { passive: true });
    return () => {
      observer.disconnect();
      element.removeEventListener('scroll', onScroll);
    };
  }

  #step({ target, warmRow, rowKey }: WarmUp<Row>, rowKeys: Set<string>): 'continue' | 'done' {
    const startMs = this.#clock.monotonicNow();
    if (startMs - this.#scrolledAtMs < SCROLL_QUIET_MS || startMs - this.#changedAtMs < SETTLE_QUIET_MS)
      return 'continue';
    const warmedBefore = rowKeys.size;
    for (const row of this.#committed?.rows ?? []) {
      if (rowKeys.has(rowKey(row))) continue;
      rowKeys.add(rowKey(row));
      warmRow(row);
      if (this.#clock.monotonicNow() - startMs >= SLICE_MS) break;
    }
    if (rowKeys.size > warmedBefore) return 'continue';
    this.warmed.set(target);
    return 'done';
  }
}

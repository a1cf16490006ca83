import type { Clock } from '../../../../foundation/clock.ts';
import { createCell } from '../../../../foundation/resources/cell.ts';
import { createKeyedTtlPolicy } from '../../../../foundation/timing/keyedTtl.ts';

/** A card without a phase is unseen. `done` is final. */
export type HighlightPhase = 'showing' | 'fading' | 'done';

export function createHighlightPhases({
  clock,
  prefersReducedMotion,
}: {
  clock: Clock;
  prefersReducedMotion(): boolean;
}) {
  const store = createCell<ReadonlyMap<string, HighlightPhase>>(new Map(), {
    name: 'draft-revision.highlight-phases',
  });
  const shown = createKeyedTtlPolicy({ name: 'draft-revision-highlight', ttlMs: 6000, clock });
  const faded = createKeyedTtlPolicy({ name: 'draft-revision-fade', ttlMs: 400, clock });
  const move = (key: string, phase: HighlightPhase) => {
    if (store.get().get(key) !== 'done') store.set(new Map(store.get()).set(key, phase));
  };
  const end = (key: string) => move(key, 'done');
  return {
    store,
    end,
    see(key: string) {
      if (store.get().has(key)) return;
      move(key, 'showing');
      shown.arm(key, () => {
        if (prefersReducedMotion()) return end(key);
        move(key, 'fading');
        faded.arm(key, () => end(key));
      });
    },
  };
}

/** Asked after an `await`: whether the answer has come too late, and must be dropped. */
export type IsStale = () => boolean;

export interface StaleGuard {
  /** For work that holds until the next `invalidate` or `supersede`. */
  watch(): IsStale;
  /** For work where only the latest run counts: all that began earlier is stale from now on. */
  supersede(): IsStale;
  /** All work that has begun is stale from now on, as after a change of account. */
  invalidate(): void;
}

export function createStaleGuard(): StaleGuard {
  let generation = 0;
  const staleAfter = (began: number) => () => began !== generation;
  return {
    watch: () => staleAfter(generation),
    supersede: () => staleAfter(++generation),
    invalidate() {
      generation++;
    },
  };
}

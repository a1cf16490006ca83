import { type ReadSource, settleRead } from './readSource.ts';
import { combineReadStates, winnerOf } from './readStates.ts';
import { createReadView, type ReadView } from './readView.tsx';

/** One view of two reads that make sense only together. */
export function combineReads<A, B, R>(
  first: ReadView<A>,
  second: ReadView<B>,
  combine: (a: A, b: B) => R,
): ReadView<R> {
  const sources: readonly ReadSource<unknown>[] = [first.source, second.source];
  return createReadView({
    settle() {
      const [a, b] = [settleRead(first.source), settleRead(second.source)];
      const winner = winnerOf(a.state, b.state);
      return {
        definition: (winner === 'first' ? a : b).definition,
        state: combineReadStates(a.state, b.state, winner, combine),
      };
    },
    retry() {
      for (const source of sources) if (settleRead(source).state.status === 'failed') source.retry();
    },
    force: null,
    isBoxParked: sources.some((source) => source.isBoxParked),
  });
}

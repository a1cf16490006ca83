import { useEffect, useState, useSyncExternalStore } from 'react';
import type { Clock } from '../../../foundation/clock.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { createDebouncePolicy } from '../../../foundation/timing/debounce.ts';
import { useClient } from '../../client/useClient.tsx';

interface IndicatorState {
  /** Tells the timers of one piece of work from those of the next. */
  cycle: number;
  isPending: boolean;
  phase: { kind: 'idle' | 'waiting' } | { kind: 'shown'; isHoldOver: boolean };
}

const idle = { kind: 'idle' } as const;
const nothingToDispose = () => {};

/** Keeps a spinner from flashing: quick work shows none, and one that was shown stays for a moment. */
export function createPendingIndicator(clock: Clock) {
  const reveal = createDebouncePolicy({ name: 'pending-indicator-reveal', delayMs: 200, clock });
  const hold = createDebouncePolicy({ name: 'pending-indicator-hold', delayMs: 500, clock });
  const state = createCell<IndicatorState>({ cycle: 0, isPending: false, phase: idle });
  const change = (changes: Partial<IndicatorState>) => state.set({ ...state.get(), ...changes });
  const isAt = (cycle: number, kind: IndicatorState['phase']['kind']) =>
    state.get().cycle === cycle && state.get().phase.kind === kind;

  const begin = (cycle: number) => {
    change({ cycle, isPending: true, phase: { kind: 'waiting' } });
    const endHold = hold.wrap(() => {
      if (isAt(cycle, 'shown'))
        change({ phase: state.get().isPending ? { kind: 'shown', isHoldOver: true } : idle });
    });
    const show = reveal.wrap(() => {
      if (!isAt(cycle, 'waiting')) return;
      change({ phase: { kind: 'shown', isHoldOver: false } });
      endHold();
    });
    show();
    return () => {
      show.dispose();
      if (isAt(cycle, 'waiting')) change({ phase: idle });
    };
  };

  return {
    read: state.get,
    subscribe: state.subscribe,
    armFor(isPending: boolean): () => void {
      const { cycle, phase } = state.get();
      if (isPending && phase.kind !== 'shown') return begin(cycle + 1);
      const staysShown = phase.kind === 'shown' && (isPending || !phase.isHoldOver);
      change({ isPending, phase: staysShown ? phase : idle });
      return nothingToDispose;
    },
  };
}

export function useIsPendingShown(isPending: boolean): boolean {
  const { clock } = useClient();
  const [indicator] = useState(() => createPendingIndicator(clock));
  useEffect(() => indicator.armFor(isPending), [indicator, isPending]);
  return useSyncExternalStore(indicator.subscribe, () => indicator.read().phase.kind === 'shown');
}

import { useCallback, useLayoutEffect, useState } from 'react';
import type { BannerSlot } from './grid.ts';

export type RegisterSlot = (slot: BannerSlot) => () => void;

/** Knows which parts are mounted in a banner, so that it can choose its grid. */
export function useBannerSlotRegistry() {
  const [counts, setCounts] = useState<ReadonlyMap<BannerSlot, number>>(new Map());
  const registerSlot: RegisterSlot = useCallback((slot) => {
    const add = (change: 1 | -1) =>
      setCounts((old) => {
        const next = new Map(old);
        const count = (old.get(slot) ?? 0) + change;
        if (count > 0) next.set(slot, count);
        else next.delete(slot);
        return next;
      });
    add(1);
    return () => add(-1);
  }, []);
  return { hasSlot: (slot: BannerSlot) => counts.has(slot), registerSlot };
}

/** Before the first paint, or the banner would jump. */
export function useBannerSlot(registerSlot: RegisterSlot, slot: BannerSlot): void {
  useLayoutEffect(() => registerSlot(slot), [registerSlot, slot]);
}

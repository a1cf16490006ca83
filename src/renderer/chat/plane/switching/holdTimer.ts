import { useCallback, useState } from 'react';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';

const HOLD_DEADLINE_MS = 400;

export interface HoldTimer {
  expiredHoldId: number | null;
  /** Returns a function that cancels it. */
  arm: (holdId: number) => () => void;
  expire: (holdId: number) => void;
}

/** Hold ids only grow, so a late expiry names a hold that is over and changes nothing. */
export function useHoldTimer(): HoldTimer {
  const [expiredHoldId, expire] = useState<number | null>(null);
  const arm = useCallback((holdId: number) => {
    const timer = createDelayPolicy({ name: 'chat-switch-hold', delayMs: HOLD_DEADLINE_MS }).arm(() =>
      expire(holdId),
    );
    return () => timer.dispose();
  }, []);
  return { expiredHoldId, arm, expire };
}

import { useState } from 'react';

/**
 * How many rows of a list are shown. The count starts anew for another `scope`. New rows don't push out those that were
 * shown.
 */
export function useReconciledCount(ids: readonly string[], initial: number, scope: string) {
  const [stored, store] = useState({ count: initial, firstId: ids[0], scope });
  const arrived = stored.firstId === undefined ? 0 : Math.max(0, ids.indexOf(stored.firstId));
  const count = stored.scope === scope ? stored.count + arrived : initial;
  if (stored.scope !== scope || stored.firstId !== ids[0]) store({ count, firstId: ids[0], scope });
  return { count, setCount: (next: number) => store((record) => ({ ...record, count: next })) };
}

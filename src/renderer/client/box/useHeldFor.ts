import { useEffect, useState } from 'react';
import type { DelayPolicy } from '../../../foundation/timing/delay.ts';

/** Whether the key has stood for the whole delay. Null, or another key, starts the count again. */
export function useHeldFor(key: string | null, delay: DelayPolicy): boolean {
  const [heldKey, setHeldKey] = useState<string | null>(null);
  useEffect(() => {
    if (key === null) return;
    const timer = delay.arm(() => setHeldKey(key));
    return () => {
      timer.dispose();
      setHeldKey(null);
    };
  }, [key, delay]);
  return key !== null && heldKey === key;
}

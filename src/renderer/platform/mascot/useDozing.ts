import { useEffect, useState } from 'react';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { createDocumentActivitySource } from '../../../foundation/page/documentActivity.ts';
import { createInputRest } from '../../../foundation/page/inputRest.ts';
import { createTimerSlot } from '../../../foundation/timing/timerSlot.ts';

const awake = createDelayPolicy({ name: 'mascot-awake', delayMs: 3000 });
const dozing = createDelayPolicy({ name: 'mascot-dozing', delayMs: 37_000 });
const attention = createDocumentActivitySource();
const rest = createInputRest({
  name: 'mascot-rest',
  kinds: ['keydown', 'pointerdown', 'pointermove', 'wheel'],
  afterMs: 60_000,
});

/**
 * A moving mascot keeps the page painting, which costs a quarter of a core. So an idle one stirs for a few seconds
 * now and then, and only in a window that has the focus and whose user is there.
 */
export function useDozing(isIdle: boolean): boolean {
  const [isDozing, setIsDozing] = useState(false);
  useEffect(() => {
    if (!isIdle) return;
    const next = createTimerSlot();
    const stir = () => {
      const isWatched = attention.read() === 'focused' && !rest.isResting();
      setIsDozing(!isWatched);
      if (isWatched) next.arm(awake.arm(doze));
      else next.clear();
    };
    const doze = () => {
      setIsDozing(true);
      next.arm(dozing.arm(stir));
    };
    const listening = attention.subscribe(stir);
    const stopResting = rest.subscribe(stir);
    stir();
    return () => {
      listening.dispose();
      stopResting();
      next.dispose();
    };
  }, [isIdle]);
  return isIdle && isDozing;
}

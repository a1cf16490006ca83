import { type RefObject, useEffect, useState } from 'react';
import { createPollingPolicy } from '../../../../foundation/timing/polling.ts';
import { isOutOfSight } from '../../../platform/overlays/outOfSight.ts';

const looking = createPollingPolicy({ name: 'dictation-controls', intervalMs: 500, leading: false });

/** Whether a view lies over the element. */
export function useIsCovered(element: RefObject<Element | null>, isAsked: boolean): boolean {
  const [isCovered, setIsCovered] = useState(false);
  useEffect(() => {
    if (!isAsked) return;
    const run = looking.start(async () =>
      setIsCovered(element.current !== null && isOutOfSight(element.current)),
    );
    return () => {
      run.dispose();
      setIsCovered(false);
    };
  }, [element, isAsked]);
  return isCovered;
}

import { type RefObject, useEffect, useState } from 'react';
import { createPollingPolicy } from '../../../../foundation/timing/polling.ts';

const looking = createPollingPolicy({ name: 'dictation-controls', intervalMs: 500, leading: false });

/** Whether a view lies over the element. Those views hide what is below them from assistive technology too. */
export function useIsCovered(element: RefObject<Element | null>, isAsked: boolean): boolean {
  const [isCovered, setIsCovered] = useState(false);
  useEffect(() => {
    if (!isAsked) return;
    const run = looking.start(async () =>
      setIsCovered(Boolean(element.current?.closest('[aria-hidden="true"], [inert]'))),
    );
    return () => {
      run.dispose();
      setIsCovered(false);
    };
  }, [element, isAsked]);
  return isCovered;
}

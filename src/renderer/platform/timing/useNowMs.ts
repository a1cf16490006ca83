import { useEffect, useState } from 'react';
import { createDocumentActivitySource } from '../../../foundation/page/documentActivity.ts';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import { onClockLeadChanged, serviceClock } from './serviceClock.ts';

const ticking = createPollingPolicy({
  name: 'relative-times',
  intervalMs: 15_000,
  hiddenIntervalMs: null,
  leading: false,
  activity: createDocumentActivitySource(),
});

/**
 * The time for views that show how long ago something was, or how long it still holds, by the clock of the service,
 * which gave those moments. It stands still while nobody looks.
 */
export function useNowMs(): number {
  const [nowMs, setNowMs] = useState(() => serviceClock.now());
  useEffect(() => {
    const update = () => setNowMs(serviceClock.now());
    const run = ticking.start(async () => update());
    const stop = onClockLeadChanged(update);
    return () => {
      run.dispose();
      stop();
    };
  }, []);
  return nowMs;
}

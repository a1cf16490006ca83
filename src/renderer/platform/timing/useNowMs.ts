import { useEffect, useState } from 'react';
import { realClock } from '../../../foundation/clock.ts';
import { createDocumentActivitySource } from '../../../foundation/page/documentActivity.ts';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';

const ticking = createPollingPolicy({
  name: 'relative-times',
  intervalMs: 15_000,
  hiddenIntervalMs: null,
  leading: false,
  activity: createDocumentActivitySource(),
});

/** The time for views that show how long ago something was. It stands still while nobody looks. */
export function useNowMs(): number {
  const [nowMs, setNowMs] = useState(() => realClock.now());
  useEffect(() => {
    const run = ticking.start(async () => setNowMs(realClock.now()));
    return () => run.dispose();
  }, []);
  return nowMs;
}

import { useEffect, useState } from 'react';
import { realClock } from '../../../foundation/clock.ts';
import { createDocumentActivitySource } from '../../../foundation/page/documentActivity.ts';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import { playTimeText } from '../messages/dateTexts.ts';
import { useTexts } from '../messages/useTranslate.ts';

const ticking = createPollingPolicy({
  name: 'elapsed-time',
  intervalMs: 1_000,
  hiddenIntervalMs: null,
  leading: false,
  activity: createDocumentActivitySource(),
});

/** How long something has been going on, such as "2:14". */
export function ElapsedTime({ sinceMs }: { sinceMs: number }) {
  const { locale } = useTexts();
  const [nowMs, setNowMs] = useState(() => realClock.now());
  useEffect(() => {
    const run = ticking.start(async () => setNowMs(realClock.now()));
    return () => run.dispose();
  }, []);
  return <time>{playTimeText(Math.max(0, nowMs - sinceMs) / 1000, locale)}</time>;
}

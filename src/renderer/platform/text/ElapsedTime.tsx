import { useEffect, useState } from 'react';
import { type Clock, realClock } from '../../../foundation/clock.ts';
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

/** How long something has been going on, such as "2:14", by the clock that told when it began. */
export function ElapsedTime({ sinceMs, clock = realClock }: { sinceMs: number; clock?: Clock }) {
  const { locale } = useTexts();
  const [nowMs, setNowMs] = useState(() => clock.now());
  useEffect(() => {
    const run = ticking.start(async () => setNowMs(clock.now()));
    return () => run.dispose();
  }, [clock]);
  return <time>{playTimeText(Math.max(0, nowMs - sinceMs) / 1000, locale)}</time>;
}

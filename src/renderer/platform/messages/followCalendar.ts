import type { Handle } from '../../../foundation/clock.ts';
import { createDocumentActivitySource } from '../../../foundation/page/documentActivity.ts';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import { serviceClock } from '../timing/serviceClock.ts';
import { drawTextsAgain } from './activeCatalog.ts';

const looking = createPollingPolicy({
  name: 'calendar',
  intervalMs: 15_000,
  hiddenIntervalMs: null,
  leading: false,
  activity: createDocumentActivitySource(),
});

const dayAndZone = () =>
  `${new Date(serviceClock.now()).toDateString()} ${new Intl.DateTimeFormat().resolvedOptions().timeZone}`;

/**
 * Has all views draw their texts again at midnight and when the time zone changes: what was called “today” no longer
 * is, and a traveller's hours are different.
 */
export function followCalendar(): Handle {
  let shown = dayAndZone();
  return looking.start(async () => {
    const now = dayAndZone();
    if (now === shown) return;
    shown = now;
    drawTextsAgain();
  });
}

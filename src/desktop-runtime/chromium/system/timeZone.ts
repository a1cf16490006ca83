import { followTimeZone } from '../../../foundation/system/followTimeZone.ts';
import type { Session } from '../browser/devtools.ts';

export interface FollowedTimeZone {
  /** Gives the page the zone that the user has travelled to. */
  dress(page: Session): void;
}

/** The browser misses the first change after its start, also for pages that it opens later. */
export function createTimeZone(pages: () => Session[]): FollowedTimeZone {
  let hasTravelled = false;
  const dress = (page: Session) => {
    if (!hasTravelled) return;
    const { timeZone } = new Intl.DateTimeFormat().resolvedOptions();
    page.tell('Emulation.setTimezoneOverride', { timezoneId: timeZone });
  };
  followTimeZone(() => {
    hasTravelled = true;
    for (const page of pages()) dress(page);
  });
  return { dress };
}

import type { GuestEvent } from '../../contracts/bridges/guestLine.ts';
import type { Guest } from '../../desktop-runtime/contract/guests.ts';
import { isJsonValue } from '../../foundation/validate/json.ts';

/** The browser's number for a load that was called off. */
const ABORTED = -3;

/** Tells what becomes of a guest, in the words of the page that holds it. */
export function followGuest(guest: Guest, id: number, tell: (event: GuestEvent) => void): void {
  const { page } = guest;
  /** The error page that follows a failure is a document too. */
  let hasFailed = false;

  page.onLoadFailed(({ isMainFrame, code }) => {
    // A refused navigation leaves the page as it was, unless there was none yet.
    if (!isMainFrame || (code === ABORTED && page.url !== '')) return;
    hasFailed = true;
    tell({ kind: 'load-failed', id });
  });
  page.onNavigation(({ phase, url }) => {
    if (phase === 'committed' && !hasFailed) tell({ kind: 'navigated', id, url });
  });
  page.onLoaded(() => {
    if (!hasFailed) tell({ kind: 'document-ready', id });
  });
  page.onProcessGone(guest.end);
  guest.onEnded(() => tell({ kind: 'gone', id }));
  guest.onNote((channel, value) => {
    if (isJsonValue(value)) tell({ kind: 'note', id, channel, value });
  });
}

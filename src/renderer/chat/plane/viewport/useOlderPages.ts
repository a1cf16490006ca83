import { useEffect, useEffectEvent } from 'react';
import type { TranscriptSnapshot } from '../../../client/transcript/snapshot.ts';
import { reportOutcome } from '../../../platform/errorReports.ts';
import { hasLoadedPastPlace } from './planeMemory.ts';
import type { ScrollerHost } from '../../scroller/scrollerHost.ts';

/** This near the top, the next page is requested, so that it is there before the reader. */
const LOAD_WITHIN_PX = 1500;

/**
 * Loads history as the reader nears the top, and back to where they left off: a conversation that isn't shown keeps
 * only its newest entries. That goes on until they scroll, however far it is. Answers a function that tells whether that place is still being sought.
 */
export function useOlderPages(
  scroller: ScrollerHost,
  planeKey: string,
  snapshot: TranscriptSnapshot,
): () => boolean {
  const { hasOlder, isLoadingOlder, isOlderPageFailed, isSearchPaused } = snapshot;
  const { landedOlderPages, discardedOlderReads } = snapshot;
  const isSeeking = () =>
    scroller.isAwaitingSavedRow() &&
    hasOlder &&
    !isOlderPageFailed &&
    !hasLoadedPastPlace(planeKey, snapshot.entries);

  const loadIfDue = useEffectEvent(() => {
    // After a failure, the reader tries again, or a new connection does.
    if (!hasOlder || isLoadingOlder || isOlderPageFailed || isSearchPaused) return;
    const { scrollTopPx, viewportHeightPx } = scroller.snapshot.geometry.viewport;
    const isNearTop = viewportHeightPx > 0 && scrollTopPx < LOAD_WITHIN_PX;
    if (isNearTop) reportOutcome('older-page', snapshot.loadOlder('scroll'));
  });
  const seek = useEffectEvent(() => {
    if (isLoadingOlder || !isSeeking()) return;
    reportOutcome('older-page', snapshot.loadOlder('reveal'));
  });
  useEffect(() => scroller.subscribe(loadIfDue), [scroller]);
  useEffect(() => {
    seek();
    loadIfDue();
  }, [hasOlder, isLoadingOlder, isOlderPageFailed, landedOlderPages, discardedOlderReads]);
  return isSeeking;
}

import { useEffectEvent, useLayoutEffect } from 'react';
import { realClock } from '../../../../foundation/clock.ts';
import { createFramePolicy } from '../../../../foundation/page/frame.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import { useClient } from '../../../client/useClient.tsx';
import type { ScrollerHost } from '../../scroller/scrollerHost.ts';
import { isFirstLayoutSettled } from './firstLayout.ts';
import type { FirstLayoutReport, FirstLayoutScope } from './firstLayoutScope.ts';

const COVER_DEADLINE_MS = 1000;
const eachFrame = createFramePolicy({ name: 'tamb-plane-first-layout', park: 'hidden' });

interface FirstLayoutFacts {
  scope: FirstLayoutScope | undefined;
  planeKey: string;
  scroller: ScrollerHost;
  viewport: HTMLElement | null;
  hasRows: boolean;
  /** Entries, or the page with the reading place, are still on their way. */
  waitsOnContent(): boolean;
  countCloudAgentCards(): number;
}

const PLACEHOLDER = '[data-row-placeholder]';

/** What the painted rows still lack. */
const unsettledIn = (viewport: HTMLElement) => ({
  unsettledBodies: viewport.querySelectorAll(`[data-row-id]:has(${PLACEHOLDER}, [data-label-pending])`)
    .length,
  unsettledPlaceholders: viewport.querySelectorAll(PLACEHOLDER).length,
});

function paintedHeightOf(viewport: HTMLElement, rowId: string): number | undefined {
  const row = viewport.querySelector<HTMLElement>(`[data-row-id="${CSS.escape(rowId)}"]`);
  // The layout's height, which a stage that is scaled for its entrance doesn't change.
  return row && !row.querySelector(PLACEHOLDER) ? row.offsetHeight : undefined;
}

/** Tells the view that covers the plane of its first layout, once, and reports how long that took. */
export function useFirstLayout({
  scope,
  planeKey,
  scroller,
  viewport,
  hasRows,
  waitsOnContent,
  countCloudAgentCards,
}: FirstLayoutFacts): void {
  const { reports } = useClient();
  const noteEnd = useEffectEvent(
    (reason: 'settled' | 'ceiling' | 'left', sinceMs: number, element: HTMLElement) =>
      reports.reportClientFailure({
        kind: 'transcript_first_layout',
        reason,
        heldMs: Math.round(realClock.monotonicNow() - sinceMs),
        ...unsettledIn(element),
        cloudAgentCards: countCloudAgentCards(),
      }),
  );
  const reportOf = useEffectEvent((element: HTMLElement, isOverdue: boolean): FirstLayoutReport | null => {
    if (isOverdue) return { outcome: 'deadline', hasRows };
    if (waitsOnContent()) return null;
    if (!hasRows) return { outcome: 'nothing-to-wait-for', hasRows };
    const isSettled = isFirstLayoutSettled({
      geometry: scroller.snapshot.geometry,
      rows: scroller.snapshot.rows.map(({ model }) => model),
      readScrollTopPx: () => element.scrollTop,
      readPaintedRowHeightPx: (rowId) => paintedHeightOf(element, rowId),
    });
    return isSettled ? { outcome: 'settled', hasRows } : null;
  });

  useLayoutEffect(() => {
    if (!scope || !viewport) return undefined;
    let isOver = false;
    const sinceMs = realClock.monotonicNow();
    const check = (isOverdue = false) => {
      const report = isOver ? null : reportOf(viewport, isOverdue);
      if (!report) return;
      stop();
      scope.report(planeKey, report);
      if (report.outcome !== 'nothing-to-wait-for')
        noteEnd(report.outcome === 'deadline' ? 'ceiling' : 'settled', sinceMs, viewport);
    };
    // After the engine's frame and before the paint, so that the first frame that is right is also shown.
    const stopListening = scroller.subscribeEveryPublish(() => queueMicrotask(check));
    const frames = eachFrame.arm(() => check());
    const deadline = createDelayPolicy({ name: 'chat-first-layout', delayMs: COVER_DEADLINE_MS }).arm(() =>
      check(true),
    );
    function stop() {
      isOver = true;
      stopListening();
      frames.cancel();
      deadline.dispose();
    }
    return () => {
      if (!isOver) noteEnd('left', sinceMs, viewport);
      stop();
      scope.report(planeKey, null);
    };
  }, [scope, planeKey, scroller, viewport]);
}

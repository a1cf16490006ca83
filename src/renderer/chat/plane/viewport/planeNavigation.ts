import { entryTimestampOf } from '../../rows/entryTraits.ts';
import { entriesOfRow, rowKeyOf, stackOfRow, type TranscriptRow } from '../../rows/transcriptRow.ts';
import { UNREAD_DIVIDER_ID } from '../../rows/unreadDivider.ts';
import { type NavigationTarget, resolveNavigationTarget } from '../../scroller/motion/navigationTarget.ts';
import type { ScrollerHost } from '../../scroller/scrollerHost.ts';
import type { PlaneHandle, RowPlace } from '../planeHandle.ts';
import type { TranscriptPlaneProps } from '../planeProps.ts';

/** Further than this, a glide would only be a blur. */
const SMOOTH_WITHIN_VIEWPORTS = 3;
const WATCHDOG_MS = 1200;
/** Clears the faded edge. */
const TOP_MARGIN_PX = 24;

/** Answers whether the navigation has started. */
function navigateTo(
  scroller: ScrollerHost,
  target: NavigationTarget,
  origin: string,
  how: 'auto' | 'instant' = 'auto',
) {
  const { geometry } = scroller.snapshot;
  const { scrollTopPx, viewportHeightPx } = geometry.viewport;
  const resolved = resolveNavigationTarget(target, geometry);
  const isNear =
    resolved.kind === 'resolved' &&
    Math.abs(resolved.targetScrollTopPx - scrollTopPx) <= SMOOTH_WITHIN_VIEWPORTS * viewportHeightPx;
  const start = scroller.navigate(
    how === 'auto' && isNear
      ? { kind: 'smooth', target, origin, watchdog: { kind: 'bounded', timeoutMs: WATCHDOG_MS } }
      : { kind: 'instant', target, origin },
  );
  return start.kind === 'started';
}

function placeOf({ snapshot: { geometry } }: ScrollerHost, rowKey: string): RowPlace | null {
  const index = geometry.indexOf(rowKey);
  if (index === undefined) return null;
  const topPx = geometry.offsetAt(index) - geometry.viewport.scrollTopPx;
  if (topPx + geometry.heightAt(index) <= 0) return 'above';
  return topPx >= geometry.viewport.viewportHeightPx ? 'below' : 'in-view';
}

interface HandleDeps extends Pick<PlaneHandle, 'newMessageCount' | 'log'> {
  rows(): readonly TranscriptRow[];
  makeScrollable(): void;
  onRevealInGroup: NonNullable<TranscriptPlaneProps['onRevealInGroup']>;
  onRowGesture(rowId: string): void;
}

export function createPlaneHandle(scroller: ScrollerHost, deps: HandleDeps): PlaneHandle {
  const shows = (entryId: string) => (row: TranscriptRow) =>
    (stackOfRow(row) ?? entriesOfRow(row)).some(({ id }) => id === entryId);
  return {
    bottom: scroller.bottom,
    newMessageCount: deps.newMessageCount,
    log: deps.log,
    scrollToBottom() {
      // From the end there is nothing to glide over, and the new row is to be seen at once.
      navigateTo(
        scroller,
        { kind: 'bottom' },
        'follow',
        scroller.bottom.isPinnedToBottom() ? 'instant' : 'auto',
      );
    },
    scrollToEntry(entryId, how, rowKey) {
      const rows = deps.rows();
      const row = rows.find((one) => rowKeyOf(one) === rowKey) ?? rows.find(shows(entryId));
      if (!row) return null;
      const rowId = rowKeyOf(row);
      if ('entries' in row) deps.onRevealInGroup(rowId, row.entries, entryId);
      return navigateTo(scroller, { kind: 'row', rowId, align: 'center', offsetPx: 0 }, 'find-in-chat', how)
        ? rowId
        : null;
    },
    revealBoundary(boundaryAt) {
      const rows = deps.rows();
      const index = rows.findIndex((row) =>
        entriesOfRow(row).some((entry) => (entryTimestampOf(entry) ?? -Infinity) > boundaryAt),
      );
      // The line stands after what the user has written since, so it may lie further down.
      const row = rows.find(({ kind }) => kind === 'unread-divider') ?? rows[index];
      const target: NavigationTarget = row
        ? { kind: 'row', rowId: rowKeyOf(row), align: 'start', offsetPx: -TOP_MARGIN_PX }
        : { kind: 'bottom' };
      navigateTo(scroller, target, 'unread');
    },
    holdEntry(entryId, mode) {
      // An entry's card is the last of its rows.
      const row = deps.rows().findLast(shows(entryId));
      if (!row) return;
      if (mode === 'always' || !scroller.bottom.isPinnedToBottom()) {
        deps.makeScrollable();
        scroller.keepRowOnce(rowKeyOf(row));
      }
      deps.onRowGesture(rowKeyOf(row));
    },
    placeOfRow: (rowKey) => placeOf(scroller, rowKey),
    unreadLinePlace: () => placeOf(scroller, UNREAD_DIVIDER_ID),
  };
}

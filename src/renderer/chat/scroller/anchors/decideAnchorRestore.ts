/*
 * Decides whether and how far to scroll so that an anchored row keeps its place after a layout
 * change. The guards run in a fixed order, and the first that applies settles the matter; past
 * them, a target is worked out from the anchor's mode and clamped to the scroll range. The
 * decision is only returned, so the caller has to carry it out, including the disposition that
 * says what becomes of the anchor.
 */
import { clamp } from '../../../../foundation/clamp.ts';
import type { Direction } from '../layout/types.ts';
import type { ScrollAnchor } from './anchors.ts';

type AnchorDisposition = 'retain' | 'rebase-read';

export type RestoreDecision =
  | {
      kind: 'skip';
      reason: 'no-anchor' | 'not-ready' | 'pinned-following' | 'streaming-hold' | 'user-scrolling';
    }
  | { kind: 'rebase' | 'noop'; disposition: AnchorDisposition }
  | { kind: 'adjust'; targetScrollTop: number; deltaPx: number; disposition: AnchorDisposition };

export interface RestoreFacts {
  anchor: Pick<ScrollAnchor, 'mode' | 'edgeOffset' | 'viewportOffsetPx'> | undefined;
  initReady: boolean;
  pinnedFollowing: boolean;
  isStreaming: boolean;
  /** The anchor row's new top. */
  resolvedOffset: number | undefined;
  liveScrollTop: number;
  maxScrollTop: number;
  isUserScrolling: boolean;
  userScrollDir: Direction;
  /** The share of the change that came from rows added or removed. */
  structuralDeltaPx?: () => number;
}

export function decideAnchorRestore(facts: RestoreFacts): RestoreDecision {
  const { anchor, resolvedOffset, liveScrollTop } = facts;
  if (!anchor) return { kind: 'skip', reason: 'no-anchor' };
  if (!facts.initReady) return { kind: 'skip', reason: 'not-ready' };
  if (facts.pinnedFollowing) return { kind: 'skip', reason: 'pinned-following' };
  if (anchor.mode === 'bottom') return { kind: 'rebase', disposition: 'rebase-read' };
  const isRead = anchor.mode === 'read';
  if (isRead && facts.isStreaming) return { kind: 'skip', reason: 'streaming-hold' };

  const disposition = isRead ? 'retain' : 'rebase-read';
  // The row can't be found, so there is no distance to correct and the caller gets a rebase
  // instead.
  if (resolvedOffset === undefined) return { kind: 'rebase', disposition };
  const adjustTo = (px: number) => {
    const targetScrollTop = clamp(px, 0, facts.maxScrollTop);
    return {
      kind: 'adjust',
      targetScrollTop,
      deltaPx: targetScrollTop - liveScrollTop,
      disposition,
    } as const;
  };
  // For a `read` anchor captured at 500 whose row is now at 560, a live scroll top of 480 becomes
  // 540. A `preserve-once` anchor that stood 20 px below the view's top also gives 560 - 20 = 540,
  // but whatever the live scroll top is.
  const whole = adjustTo(
    isRead ? liveScrollTop + resolvedOffset - anchor.edgeOffset : resolvedOffset - anchor.viewportOffsetPx,
  );
  if (Math.abs(whole.deltaPx) < 1) return { kind: 'noop', disposition };

  const opposesUser = isRead && facts.isUserScrolling && facts.userScrollDir > 0 && whole.deltaPx < 0;
  if (!opposesUser) return whole;
  // A pull upwards against a reader who scrolls down is limited to the part caused by added or
  // removed rows. With a whole change of -50 and a structural one of -30, the view moves by -30;
  // without a structural figure the result is 0 and the correction is skipped.
  const deltaPx = Math.max(facts.structuralDeltaPx?.() ?? 0, whole.deltaPx);
  return Math.abs(deltaPx) < 1
    ? { kind: 'skip', reason: 'user-scrolling' }
    : adjustTo(liveScrollTop + deltaPx);
}

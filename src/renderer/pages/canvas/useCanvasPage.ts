import { type RefObject, useEffect, useEffectEvent, useMemo, useState } from 'react';
import { buildCanvasUrl } from '../../../contracts/host/canvasAddress.ts';
import type { CanvasLocator } from '../../../contracts/host/pages.ts';
import { useClient } from '../../client/useClient.tsx';
import type { ContentFrameHandle } from '../../platform/content-frame/openContentFrame.ts';
import { useHeldTheme } from '../frames/useHeldTheme.ts';
import { type CanvasFind, createCanvasFind } from './canvasFind.ts';
import { useCanvasDesign, type CanvasDesign } from './comments/useCanvasDesign.ts';
import type { StageTitle } from '../PageTitle.tsx';
import { useCanvasStageTitle } from './stageTitle.ts';
import { useIsCanvasDeleted } from './useIsCanvasDeleted.ts';

export interface CanvasPageTarget {
  locator: CanvasLocator;
  /** Shown until the page's own title is known. */
  title: string;
  groupChatId?: string | undefined;
  /** The Bot to which comments go, and whose routines the page may start. */
  agentId: string | null;
}

export type CanvasFailureReason = 'deleted' | 'unavailable' | 'broken' | 'no-3d';
export type CanvasShown = { kind: 'loading' | 'shown' } | { kind: 'failed'; reason: CanvasFailureReason };

/** A canvas in the large view: what its header, its body and whatever stands beside it share. */
export interface CanvasPageState {
  target: CanvasPageTarget;
  /** A new address makes a new frame. */
  address: string;
  attempt: number;
  retry(): void;
  shown: CanvasShown;
  setShown(shown: CanvasShown): void;
  /** The user has begun to use the canvas. */
  noteEngaged(): void;
  /** The user has written into the canvas, which would be lost with a new frame. */
  noteTyped(): void;
  /** Somebody has changed the canvas since. It isn't loaded anew, because the user has written into it. */
  isOutdated: boolean;
  showNewest(): void;
  keepOutdated(): void;
  frameRef: RefObject<ContentFrameHandle | null>;
  stageTitle: StageTitle;
  design: CanvasDesign;
  find: CanvasFind;
}

export function useCanvasPage(target: CanvasPageTarget): CanvasPageState {
  const { locator, groupChatId } = target;
  const { canvasId } = locator;
  const { canvasShare, pageTitles } = useClient();
  const [{ frameRef, find }] = useState(() => {
    const frameRef: RefObject<ContentFrameHandle | null> = { current: null };
    return { frameRef, find: createCanvasFind(frameRef) };
  });
  const [attempt, setAttempt] = useState(0);
  const page = useMemo(() => ({ kind: 'canvas', canvasId }) as const, [canvasId]);
  const [revisionMs, setRevisionMs] = useState(() => pageTitles.revisionOf(page));
  const revision = revisionMs === 0 ? null : String(revisionMs);
  const { theme, isHeld, hold } = useHeldTheme(`${canvasId} ${revision} ${attempt}`);
  const noteGap = useEffectEvent(() => {
    // The page may be the same as before, and what was done there would be lost for nothing.
    if (!isHeld) setRevisionMs(pageTitles.revisionOf(page));
  });
  useEffect(() => pageTitles.subscribeGaps(noteGap), [pageTitles]);
  const address = buildCanvasUrl(locator, theme, groupChatId, revision, null, 'stage');

  const load = `${address} ${attempt}`;
  const [shownOf, setShownOf] = useState<{ load: string; shown: CanvasShown }>({
    load,
    shown: { kind: 'loading' },
  });

  const share = useMemo(() => canvasShare.handleFor(locator), [canvasShare, locator]);
  useEffect(() => share.prefetch(), [share]);
  const isDeleted = useIsCanvasDeleted(target);
  const own: CanvasShown = shownOf.load === load ? shownOf.shown : { kind: 'loading' };

  const [typedLoad, setTypedLoad] = useState<string | null>(null);
  const [outdatedLoad, setOutdatedLoad] = useState<string | null>(null);
  const showNewest = () => setRevisionMs(pageTitles.revisionOf(page));
  const noteWritten = useEffectEvent(() => {
    if (typedLoad === load && own.kind === 'shown') setOutdatedLoad(load);
    else showNewest();
  });
  useEffect(
    () =>
      pageTitles.subscribeWrites((written) => {
        if (written.kind === 'canvas' && written.canvasId === canvasId) noteWritten();
      }),
    [pageTitles, canvasId],
  );

  return {
    target,
    address,
    attempt,
    retry() {
      showNewest();
      setAttempt((before) => before + 1);
    },
    shown: isDeleted ? { kind: 'failed', reason: 'deleted' } : own,
    setShown: (shown) => setShownOf({ load, shown }),
    noteEngaged: hold,
    noteTyped: () => setTypedLoad(load),
    isOutdated: outdatedLoad === load && own.kind === 'shown' && !isDeleted,
    showNewest,
    keepOutdated: () => setOutdatedLoad(null),
    frameRef,
    stageTitle: useCanvasStageTitle(locator, target.title, share.state),
    design: useCanvasDesign(target, frameRef, own.kind === 'failed'),
    find,
  };
}

import { useCallback, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { prefersReducedMotion } from '../../../platform/motion/reducedMotion.ts';
import { bubbleIdOf } from '../../rows/entryTraits.ts';

type BindRow = (element: HTMLElement | null) => void;

const FADE_MS = 150;
const resizing = { duration: 200, easing: 'cubic-bezier(0.2, 0, 0, 1)' };

function useRowElement(measureElement: BindRow) {
  const element = useRef<HTMLElement>(null);
  const bindRow = useCallback<BindRow>(
    (row) => {
      element.current = row;
      measureElement(row);
    },
    [measureElement],
  );
  return { element, bindRow };
}

export interface RowEntranceInputs {
  measureElement: BindRow;
  /** The key of the row's entry while that is new. */
  enteringKey: string | null;
  onEntered: ((key: string) => void) | undefined;
}

/** Fades in a row that mounts for a new entry. A message just confirmed counts as new, but is on screen already. */
export function useRowEntrance({ measureElement, enteringKey, onEntered }: RowEntranceInputs) {
  const { element, bindRow } = useRowElement(measureElement);
  const [mountsEntering] = useState(enteringKey !== null);
  useLayoutEffect(() => {
    if (!mountsEntering) return;
    const fade = element.current?.animate({ opacity: [0, 1] }, { duration: FADE_MS, easing: 'ease-out' });
    return () => fade?.cancel();
  }, [mountsEntering, element]);
  // The fade needs the key no longer, and a row that mounts again must not repeat it.
  useEffect(() => {
    if (enteringKey !== null) onEntered?.(enteringKey);
  }, [enteringKey, onEntered]);
  return { bindRow };
}

export interface RowSettleInputs {
  measureElement: BindRow;
  entry: TranscriptEntry | undefined;
  committedHeightPx: number | undefined;
  releasedBelowPx: number;
}

/** `settle` lets a row shrink smoothly from the room that it was given to the height that it has. */
export function useRowSettleAnimation({
  measureElement,
  entry,
  committedHeightPx,
  releasedBelowPx,
}: RowSettleInputs) {
  const { element, bindRow } = useRowElement(measureElement);
  const [firstEntry] = useState(entry);
  const running = useRef<Animation>(null);
  useEffect(() => () => running.current?.cancel(), []);
  if (committedHeightPx === undefined) return { bindRow, settle: null };
  const settle = () => {
    const isSameMessage = entry && firstEntry && bubbleIdOf(entry) === bubbleIdOf(firstEntry);
    if (!element.current || !isSameMessage || prefersReducedMotion()) return;
    running.current?.cancel();
    const heights = [committedHeightPx + releasedBelowPx, element.current.offsetHeight] as const;
    if (heights[0] - heights[1] < 1) return;
    const frames = heights.map((px) => ({ height: `${px}px`, overflow: 'clip' }));
    running.current = element.current.animate(frames, resizing);
  };
  return { bindRow, settle };
}

export interface RowLeaveInputs {
  measureElement: BindRow;
  isLeaving: boolean;
  committedHeightPx: number;
  exitHeightPx: number;
  onLeft(): void;
}

/** Fades a row, then closes its room. Also with reduced motion, since `onLeft` waits for the end. */
export function useRowLeaveAnimation({ measureElement, isLeaving, ...latest }: RowLeaveInputs) {
  const { element, bindRow } = useRowElement(measureElement);
  const onLeft = useEffectEvent(() => latest.onLeft());
  const heights = useEffectEvent(() => [`${latest.committedHeightPx}px`, `${latest.exitHeightPx}px`]);
  useLayoutEffect(() => {
    const row = element.current;
    if (!isLeaving || !row) return;
    const { paddingTop, paddingBottom } = getComputedStyle(row);
    const [from, to] = heights();
    const collapse = row.animate(
      [
        { height: from, paddingTop, paddingBottom, overflow: 'clip' },
        { height: to, paddingTop: '0px', paddingBottom: '0px', overflow: 'clip' },
      ],
      { ...resizing, delay: FADE_MS, fill: 'forwards' },
    );
    collapse.onfinish = collapse.oncancel = () => onLeft();
    const fade = row.animate(
      { opacity: [1, 0] },
      { duration: FADE_MS, easing: 'ease-out', fill: 'forwards' },
    );
    return () => {
      collapse.onfinish = collapse.oncancel = null;
      collapse.cancel();
      fade.cancel();
    };
  }, [isLeaving, element]);
  return { bindRow };
}

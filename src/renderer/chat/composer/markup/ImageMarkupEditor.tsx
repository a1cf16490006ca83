import { type PointerEvent, useEffect, useRef, useState } from 'react';
import { rectBetween } from '../../../../foundation/rectBetween.ts';
import type { Mark } from '../../../client/answers/imageMarks.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import '../../../platform/ui-kit/floating/floatingSurface.css';
import './imageMarkup.css';
import { MarkBadge } from './MarkBadge.tsx';
import { followGesture, type Gesture } from './markGesture.ts';
import { hueOfNext, numberedMarksOf, type Size, scaleRect, strokePathOf } from './marks.ts';
import { MarkupMarkView } from './MarkupMarkView.tsx';
import { type ImageMarkupStore, type ImageTarget, marksOn, openMarkupOf } from './markupStore.ts';
import { useImageLayout } from './useImageLayout.ts';

export interface ImageMarkupEditorProps extends ImageTarget {
  store: ImageMarkupStore;
  /** The overlay is its sibling, in the same positioned parent. */
  image: HTMLElement | null;
  displayScale?: number;
}

function markOf({ isPencil, isDragging, start, end, trail }: Gesture, marks: readonly Mark[]): Mark {
  if (isPencil) return { kind: 'stroke', points: [...trail], hue: hueOfNext('stroke', marks) };
  const numbered = { hue: hueOfNext('pin', marks), comment: '' };
  return isDragging
    ? { kind: 'region', rect: rectBetween(start, end), ...numbered }
    : { kind: 'pin', point: start, ...numbered };
}

/** Straight onto the element: a pointer moves too often to render for it. */
function redrawLiveMark(shape: SVGElement, { isPencil, start, end, trail }: Gesture, size: Size): void {
  const attributes = isPencil ? { d: strokePathOf(trail, size) } : scaleRect(rectBetween(start, end), size);
  for (const [name, value] of Object.entries(attributes)) shape.setAttribute(name, String(value));
}

export function ImageMarkupEditor({ store, image, displayScale = 1, ...target }: ImageMarkupEditorProps) {
  const snapshot = useStore(store.snapshots);
  const layout = useImageLayout(image);
  const [liveMark, setLiveMark] = useState<Mark | null>(null);
  const [openIndex, setOpenIndex] = useState<number | null>(null);
  const liveShape = useRef<SVGPathElement & SVGRectElement>(null);
  const cancelGesture = useRef<(() => void) | null>(null);
  const { isSending } = snapshot;
  const marks = marksOn(snapshot, target.source);
  const open = openMarkupOf(snapshot, target);
  const takesMarks = layout !== null && open !== null && open.armed && !isSending;
  useEffect(() => () => cancelGesture.current?.(), [takesMarks]);
  if (!layout || !open) return null;

  const { box } = layout;
  const onPointerDown = (event: PointerEvent) => {
    if (!takesMarks || cancelGesture.current) return;
    cancelGesture.current = followGesture(event.currentTarget, event.nativeEvent, {
      onDrag(gesture) {
        if (liveShape.current) redrawLiveMark(liveShape.current, gesture, box);
        else setLiveMark(markOf(gesture, marks));
      },
      onEnd(gesture) {
        cancelGesture.current = null;
        setLiveMark(null);
        if (!gesture) return;
        const before = marksOn(store.read(), target.source);
        store.add(markOf(gesture, before));
        setOpenIndex(gesture.isPencil ? null : before.length);
      },
    });
    if (!cancelGesture.current) return;
    event.preventDefault();
    event.stopPropagation();
  };

  const drawing = { size: box, displayScale, inkFactor: 1 / displayScale };
  return (
    <div className="tamb-image-markup" style={box} data-armed={takesMarks || undefined}>
      <svg width={box.width} height={box.height} aria-hidden onPointerDown={onPointerDown}>
        {marks.map((mark, index) => (
          <MarkupMarkView key={index} {...drawing} mark={mark} isCommentOpen={index === openIndex} />
        ))}
        {liveMark && <MarkupMarkView ref={liveShape} {...drawing} mark={liveMark} isCommentOpen />}
      </svg>
      {numberedMarksOf(marks).map((mark, position) => {
        const index = marks.indexOf(mark);
        return (
          <MarkBadge
            key={index}
            {...{ mark, layout }}
            number={position + 1}
            isOpen={index === openIndex && !isSending}
            onOpenChange={(isOpen) => setOpenIndex((open) => (isOpen ? index : open === index ? null : open))}
            onComment={(comment) => store.setComment(index, comment)}
          />
        );
      })}
    </div>
  );
}

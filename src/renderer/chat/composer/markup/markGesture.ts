import { clamp } from '../../../../foundation/clamp.ts';
import type { Point } from '../../../client/answers/imageMarks.ts';

const DRAG_THRESHOLD_PX = 4;

export interface Gesture {
  isPencil: boolean;
  isDragging: boolean;
  start: Point;
  end: Point;
  trail: Point[];
}

export interface GestureHandlers {
  onDrag(gesture: Gesture): void;
  /** Gets null when the gesture was cancelled. */
  onEnd(gesture: Gesture | null): void;
}

/**
 * Follows a press on the overlay to its end. Returns a function that cancels it, or null for a press that begins
 * nothing.
 */
export function followGesture(
  overlay: Element,
  press: PointerEvent,
  handlers: GestureHandlers,
): (() => void) | null {
  const { width, height } = overlay.getBoundingClientRect();
  if (press.button !== 0 || width === 0 || height === 0) return null;
  overlay.setPointerCapture(press.pointerId);

  const pointOf = ({ clientX, clientY }: PointerEvent): Point => {
    const box = overlay.getBoundingClientRect();
    return {
      x: clamp((clientX - box.left) / box.width, 0, 1),
      y: clamp((clientY - box.top) / box.height, 0, 1),
    };
  };
  const start = pointOf(press);
  const gesture = {
    isPencil: press.shiftKey || press.altKey,
    isDragging: false,
    start,
    end: start,
    trail: [start],
  };
  const listening = new AbortController();
  const end = (result: Gesture | null) => {
    if (listening.signal.aborted) return;
    listening.abort();
    handlers.onEnd(result);
  };

  const onMove = (event: PointerEvent) => {
    if (event.pointerId !== press.pointerId) return;
    gesture.end = pointOf(event);
    gesture.trail.push(gesture.end);
    gesture.isDragging ||=
      Math.hypot(event.clientX - press.clientX, event.clientY - press.clientY) >= DRAG_THRESHOLD_PX;
    if (gesture.isDragging) handlers.onDrag(gesture);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Escape') return;
    event.preventDefault();
    event.stopPropagation();
    end(null);
  };
  const { signal } = listening;
  addEventListener('pointermove', onMove, { signal });
  addEventListener('pointerup', ({ pointerId }) => pointerId === press.pointerId && end(gesture), { signal });
  addEventListener('pointercancel', ({ pointerId }) => pointerId === press.pointerId && end(null), {
    signal,
  });
  addEventListener('keydown', onKeyDown, { signal, capture: true });
  addEventListener('blur', () => end(null), { signal });
  return () => end(null);
}

import { type PointerEvent, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { clamp } from '../../../../foundation/clamp.ts';
import { contentBoxRect } from './contentBoxRect.ts';
import { gestureOf } from './wheel.ts';
import { clamped, fitted, panned, type Size, type Transform, ZOOM_STEP, zoomed } from './zoom.ts';

export interface PanZoomOptions {
  contentSize: Size;
  isSelectable: boolean;
  canvasClass: string;
  /** Called on a click beside the content. */
  onDismiss(): void;
}

/** A press either drags the content, or selects text in it while the view follows the pointer. */
type Press = { pointerId: number } & (
  | { kind: 'drag'; startX: number; startY: number; start: Transform; isMoved: boolean; isOnContent: boolean }
  | { kind: 'selection' }
);

type KeyPress = Pick<
  KeyboardEvent,
  'key' | 'ctrlKey' | 'metaKey' | 'altKey' | 'preventDefault' | 'stopPropagation'
>;

const DRAG_THRESHOLD_PX = 4;
const KEY_STEP_PX = 60;
const ARROWS: Record<string, [dx: number, dy: number]> = {
  ArrowLeft: [1, 0],
  ArrowRight: [-1, 0],
  ArrowUp: [0, 1],
  ArrowDown: [0, -1],
};

export function usePanZoom({ contentSize, isSelectable, canvasClass, onDismiss }: PanZoomOptions) {
  const [viewport, setViewport] = useState<HTMLElement | null>(null);
  const [viewportSize, setViewportSize] = useState<Size>({ width: 0, height: 0 });
  /** Null until the user moves the content, which stays fitted to the window until then. */
  const [chosen, setChosen] = useState<Transform | null>(null);
  const [isDragging, setIsDragging] = useState(false);
  const press = useRef<Press | null>(null);

  const sizes = { content: contentSize, viewport: viewportSize };
  const transform = chosen ? clamped(chosen, sizes) : fitted(sizes);
  const change = (next: (present: Transform) => Transform) =>
    setChosen((present) => clamped(next(present ?? fitted(sizes)), sizes));
  const zoomBy = (factor: number, anchor?: { x: number; y: number }) =>
    change((present) => zoomed(present, factor, sizes, anchor));
  const panBy = (dx: number, dy: number) => change((present) => panned(present, dx, dy));

  useLayoutEffect(() => {
    if (!viewport) return;
    const measure = () => setViewportSize({ width: viewport.clientWidth, height: viewport.clientHeight });
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(viewport);
    return () => observer.disconnect();
  }, [viewport]);

  const onWheel = useEffectEvent((event: WheelEvent, box: DOMRect) => {
    event.preventDefault();
    event.stopPropagation();
    const gesture = gestureOf(event, isSelectable, box.height);
    if (gesture.kind === 'pan') panBy(gesture.dx, gesture.dy);
    else zoomBy(gesture.factor, { x: event.clientX - box.left, y: event.clientY - box.top });
  });
  // React's own wheel listener is passive, and can't keep the page from scrolling.
  useEffect(() => {
    if (!viewport) return;
    const listener = (event: WheelEvent) => onWheel(event, contentBoxRect(viewport));
    viewport.addEventListener('wheel', listener, { passive: false });
    return () => viewport.removeEventListener('wheel', listener);
  }, [viewport]);

  function onPointerDown(event: PointerEvent<HTMLElement>): void {
    const { target, pointerId, clientX, clientY } = event;
    if (event.button !== 0 || !(target instanceof Element) || target.closest('button')) return;
    const isOnContent = target.closest(`.${canvasClass}`) !== null;
    if (isSelectable && isOnContent) {
      press.current = { kind: 'selection', pointerId };
      return;
    }
    press.current = {
      kind: 'drag',
      pointerId,
      startX: clientX,
      startY: clientY,
      start: transform,
      isMoved: false,
      isOnContent,
    };
    event.preventDefault();
    event.currentTarget.setPointerCapture(pointerId);
  }

  function onPointerMove({
    pointerId,
    buttons,
    clientX,
    clientY,
    currentTarget,
  }: PointerEvent<HTMLElement>): void {
    const held = press.current;
    if (held?.pointerId !== pointerId) return;
    if (held.kind === 'drag') {
      const [dx, dy] = [clientX - held.startX, clientY - held.startY];
      held.isMoved ||= Math.hypot(dx, dy) > DRAG_THRESHOLD_PX;
      setIsDragging(held.isMoved);
      if (held.isMoved) change(({ scale }) => ({ ...panned(held.start, dx, dy), scale }));
    } else if (buttons & 1) {
      const { left, right, top, bottom } = contentBoxRect(currentTarget);
      panBy(
        clamp(clientX, left + KEY_STEP_PX, right - KEY_STEP_PX) - clientX,
        clamp(clientY, top + KEY_STEP_PX, bottom - KEY_STEP_PX) - clientY,
      );
    } else press.current = null;
  }

  function onPointerEnd({ pointerId, type }: PointerEvent): void {
    const held = press.current;
    if (held?.pointerId !== pointerId) return;
    press.current = null;
    setIsDragging(false);
    if (type === 'pointerup' && held.kind === 'drag' && !held.isMoved && !held.isOnContent) onDismiss();
  }

  function onKeyDown(event: KeyPress): void {
    if (event.ctrlKey || event.metaKey || event.altKey) return;
    const arrow = ARROWS[event.key];
    if (arrow) panBy(arrow[0] * KEY_STEP_PX, arrow[1] * KEY_STEP_PX);
    else if (event.key === '+' || event.key === '=') zoomBy(ZOOM_STEP);
    else if (event.key === '-' || event.key === '_') zoomBy(1 / ZOOM_STEP);
    else if (event.key === '0') setChosen(null);
    else return;
    event.preventDefault();
    event.stopPropagation();
  }

  const viewportProps = {
    ref: setViewport,
    onPointerDown,
    onPointerMove,
    onPointerUp: onPointerEnd,
    onPointerCancel: onPointerEnd,
  };
  /** 1 while the content is fitted. */
  const zoom = transform.scale / fitted(sizes).scale;
  return { transform, zoom, isDragging, zoomBy, onKeyDown, viewportProps };
}

import type { Point } from '../../../../foundation/mapProjection.ts';
import { type MapFrame, pannedView, visibleRectOf, zoomedView } from './mapView.ts';
import { centreOf, distance } from './rects.ts';
import type { CameraMoves } from './useMapCamera.ts';

const DRAG_START_PX = 4;
const KEY_PAN_PX = 120;
const WHEEL_PX_PER_LEVEL = 300;
/** A pinch on a touchpad comes as a wheel with the control key, in far smaller steps. */
const PINCH_PX_PER_LEVEL = 70;
const WHEEL_LINE_PX = 33;

const PAN_KEYS: Record<string, Point> = {
  ArrowLeft: { x: -KEY_PAN_PX, y: 0 },
  ArrowRight: { x: KEY_PAN_PX, y: 0 },
  ArrowUp: { x: 0, y: -KEY_PAN_PX },
  ArrowDown: { x: 0, y: KEY_PAN_PX },
};
const ZOOM_KEYS: Record<string, number> = { '+': 1, '=': 1, '-': -1 };

export const zoomBy = (
  steps: number,
  moves: CameraMoves,
  frame: MapFrame,
  pivot = centreOf(visibleRectOf(frame)),
): void => moves.glide((view) => zoomedView(view, steps, pivot, frame));

/** Handles dragging, the wheel, double clicks and keys. Returns a function that ends that. */
export function attachMapInput(ground: HTMLElement, moves: CameraMoves, frame: MapFrame): () => void {
  const ended = new AbortController();
  const { signal } = ended;
  let drag: { pointerId: number; last: Point } | null = null;

  const pointOf = ({ clientX, clientY }: MouseEvent): Point => {
    const { left, top } = ground.getBoundingClientRect();
    return { x: clientX - left, y: clientY - top };
  };
  const onPointerDown = ({ button, isPrimary, pointerId, clientX: x, clientY: y }: PointerEvent) => {
    if (button === 0 && isPrimary) drag = { pointerId, last: { x, y } };
  };
  const onPointerMove = ({ pointerId, buttons, clientX: x, clientY: y }: PointerEvent) => {
    if (buttons === 0) drag = null;
    if (drag?.pointerId !== pointerId) return;
    const { last } = drag;
    // Capturing the pointer takes the click from a pin, so this waits until the press has become a drag.
    if (!ground.hasPointerCapture(pointerId) && distance(last, { x, y }) < DRAG_START_PX) return;
    ground.setPointerCapture(pointerId);
    drag.last = { x, y };
    moves.move((view) => pannedView(view, { x: last.x - x, y: last.y - y }, frame));
  };
  const onWheel = (event: WheelEvent) => {
    event.preventDefault();
    const deltaPx = event.deltaY * (event.deltaMode === event.DOM_DELTA_PIXEL ? 1 : WHEEL_LINE_PX);
    const steps = -deltaPx / (event.ctrlKey ? PINCH_PX_PER_LEVEL : WHEEL_PX_PER_LEVEL);
    moves.move((view) => zoomedView(view, Math.max(-1, Math.min(1, steps)), pointOf(event), frame));
  };
  const onDoubleClick = (event: MouseEvent) => {
    if (event.target === ground) zoomBy(event.shiftKey ? -1 : 1, moves, frame, pointOf(event));
  };
  const onKeyDown = (event: KeyboardEvent) => {
    const [pan, steps] = [PAN_KEYS[event.key], ZOOM_KEYS[event.key]];
    if (event.ctrlKey || event.metaKey || event.altKey || !(pan || steps)) return;
    event.preventDefault();
    if (pan) moves.glide((view) => pannedView(view, pan, frame));
    if (steps) zoomBy(steps, moves, frame);
  };

  ground.addEventListener('pointerdown', onPointerDown, { signal });
  ground.addEventListener('pointermove', onPointerMove, { signal });
  ground.addEventListener('wheel', onWheel, { signal, passive: false });
  ground.addEventListener('dblclick', onDoubleClick, { signal });
  ground.addEventListener('keydown', onKeyDown, { signal });
  return () => ended.abort();
}

import { clamp } from '../../../../foundation/clamp.ts';

type Deltas = Pick<WheelEvent, 'deltaMode' | 'deltaX' | 'deltaY'>;
type Wheel = Deltas & Pick<WheelEvent, 'ctrlKey' | 'metaKey' | 'shiftKey'>;

export type WheelGesture = { kind: 'pan'; dx: number; dy: number } | { kind: 'zoom'; factor: number };

const DELTA_IN_LINES = 1;
const DELTA_IN_PAGES = 2;
const LINE_PX = 16;

const pixelsPerDelta = ({ deltaMode }: Deltas) => (deltaMode === DELTA_IN_LINES ? LINE_PX : 1);

export function gestureOf(wheel: Wheel, isSelectable: boolean, pagePx = 1): WheelGesture {
  const isPinch = wheel.ctrlKey || wheel.metaKey;
  const unitPx = wheel.deltaMode === DELTA_IN_PAGES ? pagePx : pixelsPerDelta(wheel);
  const [dx, dy] = [-wheel.deltaX * unitPx, -wheel.deltaY * unitPx];
  if (isSelectable && !isPinch)
    return wheel.shiftKey && dx === 0 ? { kind: 'pan', dx: dy, dy: 0 } : { kind: 'pan', dx, dy };
  // A pinch comes in many small deltas, a wheel in few large ones.
  return { kind: 'zoom', factor: Math.exp(clamp(dy * (isPinch ? 0.01 : 0.002), -0.3, 0.3)) };
}

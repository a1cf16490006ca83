import type { DesignRect } from '../../../../contracts/bridges/canvasMessages.ts';
import type { DesignSelection, FramePoint, FrameRect } from '../../../../foundation/frames/canvasFrame.ts';
import type { Annotation } from '../annotations.ts';

/** Counted from the left in every language, as in the frame. */
export interface Place {
  left: number;
  top: number;
}

/** Half of a marker's width. */
const MARKER_PX = 10;

const anchorOfPoint = ({ x, y }: FramePoint): Place => ({ left: x, top: y });
/** A marker sits on the upper right corner of what it is about. */
const anchorOfRect = ({ x, y, width }: FrameRect): Place => ({ left: x + width, top: y });

export const anchorOf = ({ kind, point, rect }: DesignSelection): Place =>
  kind === 'text' && point ? anchorOfPoint(point) : anchorOfRect(rect);

/** Null once what the comment was about is gone. */
export function placeAnnotationMarker(
  { selection }: Pick<Annotation, 'selection'>,
  live?: DesignRect,
): Place | null {
  const anchor = anchorOf(selection);
  if (!live) return anchor;
  if (!live.rect) return null;
  if (selection.kind !== 'text') return anchorOfRect(live.rect);
  if (live.point) return anchorOfPoint(live.point);
  const { x, y } = selection.rect;
  const { width, height } = live.rect;
  const within = (value: number, least: number, most: number) => Math.min(Math.max(value, least), most);
  return {
    left: live.rect.x + within(anchor.left - x, -MARKER_PX, width),
    top: live.rect.y + within(anchor.top - y, 0, height + MARKER_PX),
  };
}

/** Keeps something of this size within the page. */
export const fitInto = (
  { left, top }: Place,
  size: { width: number; height: number },
  page: { width: number; height: number },
  gap = 12,
): Place => ({
  left: Math.max(gap, Math.min(left, page.width - size.width - gap)),
  top: Math.max(gap, Math.min(top, page.height - size.height - gap)),
});

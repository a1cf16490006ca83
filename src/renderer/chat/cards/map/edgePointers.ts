import type { Point } from '../../../../foundation/mapProjection.ts';
import { type MapFrame, visibleRectOf } from './mapView.ts';
import { centreOf, distance, grown, holds, meet, type Rect, rectAround } from './rects.ts';

const MERGE_DISTANCE_PX = 40;
const EDGE_INSET_PX = 24;
const DEGREES = 180 / Math.PI;

export interface EdgePointer extends Point {
  angleDeg: number;
}

export interface PointerGroup<Item> extends EdgePointer {
  members: Item[];
}

/** Where the line from the map's middle to a point outside leaves the map. */
export function edgePointerTo(target: Point, frame: MapFrame): EdgePointer {
  const track = grown(visibleRectOf(frame), -EDGE_INSET_PX);
  const centre = centreOf(track);
  const [dx, dy] = [target.x - centre.x, target.y - centre.y];
  const reach = Math.min(Math.abs((track.right - centre.x) / dx), Math.abs((track.bottom - centre.y) / dy));
  return { x: centre.x + dx * reach, y: centre.y + dy * reach, angleDeg: Math.atan2(dy, dx) * DEGREES };
}

/** Moves the point out from under the controls that would cover it, by the shortest way. */
export function avoidControls(
  at: Point,
  { frame, controls, sizePx }: { frame: MapFrame; controls: readonly Rect[]; sizePx: number },
): Point {
  const track = grown(visibleRectOf(frame), -EDGE_INSET_PX);
  return controls.reduce((from, control) => {
    if (!meet(rectAround(from, sizePx, sizePx), control)) return from;
    const { left, top, right, bottom } = grown(control, sizePx / 2);
    const { x, y } = from;
    const ways = [
      { x: left, y },
      { x: right, y },
      { x, y: top },
      { x, y: bottom },
    ].filter((way) => holds(track, way));
    return ways.toSorted((a, b) => distance(a, from) - distance(b, from))[0] ?? from;
  }, at);
}

export function groupOffscreenPointers<Item extends { pointer: EdgePointer }>(
  items: readonly Item[],
  frame: MapFrame,
): PointerGroup<Item>[] {
  const centre = centreOf(visibleRectOf(frame));
  const bearingOf = ({ pointer }: Item) => Math.atan2(pointer.y - centre.y, pointer.x - centre.x);
  const areClose = (a: Item | undefined, b: Item | undefined) =>
    a && b && distance(a.pointer, b.pointer) < MERGE_DISTANCE_PX;

  const groups: Item[][] = [];
  for (const item of items.toSorted((a, b) => bearingOf(a) - bearingOf(b))) {
    const current = groups.at(-1);
    if (current && areClose(current.at(-1), item)) current.push(item);
    else groups.push([item]);
  }
  // The first and the last group may be neighbours, since the bearings wrap around in the west.
  const [first, last] = [groups[0], groups.at(-1)];
  if (first && last && first !== last && areClose(last.at(-1), first[0])) {
    first.unshift(...last);
    groups.pop();
  }

  return groups.map((members) => {
    const mean = (of: (pointer: EdgePointer) => number) =>
      members.reduce((sum, { pointer }) => sum + of(pointer), 0) / members.length;
    const sine = mean(({ angleDeg }) => Math.sin(angleDeg / DEGREES));
    const cosine = mean(({ angleDeg }) => Math.cos(angleDeg / DEGREES));
    return {
      members,
      x: mean(({ x }) => x),
      y: mean(({ y }) => y),
      angleDeg: Math.atan2(sine, cosine) * DEGREES,
    };
  });
}

export interface Point {
  x: number;
  y: number;
}

/** A rectangle by its centre. */
export interface Frame extends Point {
  w: number;
  h: number;
}

/** A rectangle by its sides. */
export interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

export type Direction = 'TB' | 'BT' | 'LR' | 'RL';

export const ORIGIN: Point = { x: 0, y: 0 };

export const isHorizontal = (direction: Direction) => direction === 'LR' || direction === 'RL';

export const boxOf = ({ x, y, w, h }: Frame): Box => ({
  left: x - w / 2,
  top: y - h / 2,
  right: x + w / 2,
  bottom: y + h / 2,
});

export const frameOf = ({ left, top, right, bottom }: Box): Frame => ({
  x: (left + right) / 2,
  y: (top + bottom) / 2,
  w: right - left,
  h: bottom - top,
});

export const boxAt = (left: number, top: number, width: number, height: number): Box => ({
  left,
  top,
  right: left + width,
  bottom: top + height,
});

export const grown = (box: Box, by: number): Box => ({
  left: box.left - by,
  top: box.top - by,
  right: box.right + by,
  bottom: box.bottom + by,
});

export function boxAround(things: readonly (Box | Point)[]): Box {
  if (things.length === 0) return boxAt(0, 0, 0, 0);
  const around = { left: Infinity, top: Infinity, right: -Infinity, bottom: -Infinity };
  for (const thing of things) {
    const box = 'left' in thing ? thing : boxAt(thing.x, thing.y, 0, 0);
    around.left = Math.min(around.left, box.left);
    around.top = Math.min(around.top, box.top);
    around.right = Math.max(around.right, box.right);
    around.bottom = Math.max(around.bottom, box.bottom);
  }
  return around;
}

export const overlaps = (a: Box, b: Box) =>
  a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;

export const holdsPoint = (box: Box, { x, y }: Point) =>
  x > box.left && x < box.right && y > box.top && y < box.bottom;

export const between = (a: Point, b: Point, share: number): Point => ({
  x: a.x + (b.x - a.x) * share,
  y: a.y + (b.y - a.y) * share,
});

export function unitVector(from: Point, to: Point): Point {
  const length = Math.hypot(to.x - from.x, to.y - from.y) || 1;
  return { x: (to.x - from.x) / length, y: (to.y - from.y) / length };
}

/** The point reached by going `along` in the direction, a unit vector, and `across` at a right angle to it. */
export const step = (from: Point, direction: Point, along: number, across = 0): Point => ({
  x: from.x + direction.x * along - direction.y * across,
  y: from.y + direction.y * along + direction.x * across,
});

/** Clockwise from twelve o'clock, in turns. */
export const onCircle = (radius: number, turns: number): Point => ({
  x: radius * Math.sin(turns * 2 * Math.PI),
  y: -radius * Math.cos(turns * 2 * Math.PI),
});

export const cornersOf = ({ left, top, right, bottom }: Box): Point[] => [
  { x: left, y: top },
  { x: right, y: top },
  { x: right, y: bottom },
  { x: left, y: bottom },
];

/** Each item with the one that follows it. */
export const pairsOf = <Item>(items: readonly Item[]): [Item, Item][] =>
  items.slice(1).map((item, index) => [items[index] as Item, item]);

/** Where the way from one point to another first crosses a side of the polygon. */
export function crossingOf(from: Point, to: Point, polygon: readonly Point[]): Point | null {
  let nearest = Infinity;
  for (const [a, b] of pairsOf([...polygon, ...polygon.slice(0, 1)])) {
    const cross = (to.x - from.x) * (b.y - a.y) - (to.y - from.y) * (b.x - a.x);
    const onWay = ((a.x - from.x) * (b.y - a.y) - (a.y - from.y) * (b.x - a.x)) / cross;
    const onSide = ((a.x - from.x) * (to.y - from.y) - (a.y - from.y) * (to.x - from.x)) / cross;
    if (onWay >= 0 && onWay <= 1 && Math.abs(onSide - 0.5) <= 0.500001) nearest = Math.min(nearest, onWay);
  }
  return nearest === Infinity ? null : between(from, to, nearest);
}

export interface Point {
  x: number;
  y: number;
}

export interface Area extends Point {
  width: number;
  height: number;
}

/** A hand that only wants to click moves a little, too. */
const LEAST_SIDE = 4;
const DEFAULT_TINT = '#007aff';

export const isSelection = ({ width, height }: Area): boolean => width >= LEAST_SIDE && height >= LEAST_SIDE;

export const seenFrom = (origin: Point, { x, y, ...size }: Area): Area => ({
  x: x - origin.x,
  y: y - origin.y,
  ...size,
});

export const holds = ({ x, y, width, height }: Area, point: Point): boolean =>
  point.x >= x && point.y >= y && point.x < x + width && point.y < y + height;

export const tintOf = (color: string): string => (/^#[0-9a-f]{6}$/.test(color) ? color : DEFAULT_TINT);

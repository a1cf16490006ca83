interface Point {
  x: number;
  y: number;
}

/** The rectangle between two opposite corners, in any order. */
export const rectBetween = (one: Point, other: Point) => ({
  x: Math.min(one.x, other.x),
  y: Math.min(one.y, other.y),
  width: Math.abs(one.x - other.x),
  height: Math.abs(one.y - other.y),
});

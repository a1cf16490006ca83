export interface GroupSlot {
  x: number;
  y: number;
  size: number;
}

/** More would be too small to tell apart. */
const greatestGroup = 4;

/** In shares of the frame. Later ones lie over earlier ones. */
const layouts: readonly (readonly GroupSlot[])[] = [
  [],
  [{ x: 0, y: 0, size: 1 }],
  [
    { x: 0, y: 0, size: 0.7 },
    { x: 0.42, y: 0.42, size: 0.58 },
  ],
  [
    { x: 0.23, y: 0, size: 0.54 },
    { x: 0, y: 0.46, size: 0.54 },
    { x: 0.46, y: 0.46, size: 0.54 },
  ],
  [
    { x: 0, y: 0, size: 0.49 },
    { x: 0.51, y: 0, size: 0.49 },
    { x: 0, y: 0.51, size: 0.49 },
    { x: 0.51, y: 0.51, size: 0.49 },
  ],
];

/** A square for each member that a group's picture has room for. */
export const groupSlots = (count: number, frame: number): GroupSlot[] =>
  layouts[Math.min(count, greatestGroup)]!.map(({ x, y, size }) => ({
    x: x * frame,
    y: y * frame,
    size: size * frame,
  }));

export interface Place {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Where things lie on the desktop. */
export const PLACES = {
  screen: { x: 0, y: 0, width: 1280, height: 800 },
  browser: { x: 48, y: 68, width: 720, height: 620 },
  email: { x: 228, y: 336, width: 360, height: 44 },
  password: { x: 228, y: 424, width: 360, height: 44 },
  button: { x: 228, y: 496, width: 360, height: 46 },
  terminal: { x: 796, y: 188, width: 440, height: 440 },
} as const satisfies Record<string, Place>;

export const isInside = (point: { x: number; y: number }, { x, y, width, height }: Place): boolean =>
  point.x >= x && point.x < x + width && point.y >= y && point.y < y + height;

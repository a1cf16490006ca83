export interface Point {
  x: number;
  y: number;
}

/** In device-independent pixels. */
export interface Rect extends Point {
  width: number;
  height: number;
}

export type Env = Record<string, string | undefined>;

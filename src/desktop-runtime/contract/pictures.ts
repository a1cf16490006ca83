import type { Rect } from './values.ts';

/** BGRA, premultiplied. */
export interface Pixels {
  width: number;
  height: number;
  scale: number;
  bytes: Uint8Array;
}

/** `crop` and `resize` record a step; the steps run together when pixels or a file are asked for. */
export interface Picture {
  readonly width: number;
  readonly height: number;
  isTemplate: boolean;
  pixels(scale?: number): Promise<Pixels>;
  crop(area: Rect): Picture;
  resize(width: number, height: number, quality: 'good' | 'best'): Picture;
  encode(as: 'png' | 'jpeg', quality?: number): Promise<Uint8Array>;
}

export interface Pictures {
  /** Null for bytes that are no picture. */
  decode(bytes: Uint8Array): Promise<Picture | null>;
  fromPixels(pixels: readonly Pixels[]): Picture;
  thumbnails?: { of(path: string, size: number): Promise<Picture> };
}

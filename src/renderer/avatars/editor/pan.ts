import { type Crop, clampCrop, type ImageSize, screenScaleOf } from './crop.ts';

/** A movement of the pointer, in pixels of the screen. */
export interface Movement {
  x: number;
  y: number;
}

type Pointer = Pick<PointerEvent, 'pointerId' | 'clientX' | 'clientY'>;

/** The picture follows the movement, so the crop goes against it. */
export function panCrop(size: ImageSize, { zoom, centerX, centerY }: Crop, { x, y }: Movement): Crop {
  const scale = screenScaleOf(size, zoom);
  return clampCrop(size, { zoom, centerX: centerX - x / scale, centerY: centerY - y / scale });
}

/** Follows the pointer that began a pan, and no other. */
export function createPanGesture() {
  let drag: { pointerId: number; lastX: number; lastY: number } | null = null;
  return {
    begin({ pointerId, clientX, clientY }: Pointer): void {
      drag ??= { pointerId, lastX: clientX, lastY: clientY };
    },
    move({ pointerId, clientX, clientY }: Pointer): Movement | null {
      if (drag?.pointerId !== pointerId) return null;
      const movement = { x: clientX - drag.lastX, y: clientY - drag.lastY };
      drag = { pointerId, lastX: clientX, lastY: clientY };
      return movement;
    },
    end({ pointerId }: Pick<Pointer, 'pointerId'>): void {
      if (drag?.pointerId === pointerId) drag = null;
    },
  };
}

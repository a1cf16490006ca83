import { type Loop, signedArea } from '../geometry/polygons.ts';
import type { Vec2, Vec3 } from '../geometry/vectors.ts';
import type { Mesh, MeshFace } from '../model.ts';

export type Ring = readonly Vec3[];

/** An outline drawn in or out about a centre, at a depth. */
export const scaledRing = (outline: Loop, [cx, cy]: Vec2, scale: number, depth: number): Ring =>
  outline.map(([x, y]): Vec3 => [cx + (x - cx) * scale, cy + (y - cy) * scale, depth]);

/** The skin over rings of equal size, from back to front; caps close its ends. */
export function joinRings(rings: readonly Ring[], hasCaps: boolean): Mesh {
  const count = rings[0]?.length ?? 0;
  const faces: MeshFace[] = [];
  const indicesOf = (ring: number) => Array.from({ length: count }, (_, k) => ring * count + k);
  if (hasCaps) faces.push({ corners: indicesOf(0).reverse(), isBounding: true });
  for (let ring = 0; ring + 1 < rings.length; ring++) {
    for (let k = 0; k < count; k++) {
      const [here, beside] = [ring * count + k, ring * count + ((k + 1) % count)];
      faces.push({ corners: [here, beside, beside + count, here + count], isBounding: false });
    }
  }
  if (hasCaps) faces.push({ corners: indicesOf(rings.length - 1), isBounding: true });
  return { kind: 'mesh', vertices: rings.flat(), faces };
}

/** Rings join outward only when they run counter-clockwise. */
export const counterClockwise = (loop: Loop): Loop => (signedArea(loop) < 0 ? loop.toReversed() : loop);

import { edgesOf, type Loop } from './polygons.ts';
import { mix2, type Vec2 } from './vectors.ts';

const directionCount = 180;

/** An outline that is seen whole from its centre, grown by a distance on every side, with round corners. */
export function growLoop(loop: Loop, [cx, cy]: Vec2, distance: number): Loop {
  // Discs along the edges, close enough that their union looks smooth.
  const discs: Vec2[] = [];
  for (const [from, to] of edgesOf(loop)) {
    const count = Math.max(1, Math.ceil((3 * Math.hypot(to[0] - from[0], to[1] - from[1])) / distance));
    for (let k = 0; k < count; k++) {
      const [x, y] = mix2(from, to, k / count);
      discs.push([x - cx, y - cy]);
    }
  }
  return Array.from({ length: directionCount }, (_, k): Vec2 => {
    const angle = (k / directionCount) * 2 * Math.PI;
    const [dx, dy] = [Math.cos(angle), Math.sin(angle)];
    let reach = 0;
    for (const [x, y] of discs) {
      const along = dx * x + dy * y;
      const squared = along * along - x * x - y * y + distance * distance;
      if (squared >= 0) reach = Math.max(reach, along + Math.sqrt(squared));
    }
    return [cx + reach * dx, cy + reach * dy];
  });
}

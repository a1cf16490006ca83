import { shortTurn, type Vec2 } from '../geometry/vectors.ts';
import type { Segment } from '../model.ts';
import { angleOf, type SegmentLoop } from './segments.ts';

/** An outline on the round ball, squashed along with it: what followed the ball's limb now follows the body's rim. */
export function squashLoop(loop: SegmentLoop, radii: Vec2): SegmentLoop {
  const squash = ([x, y]: Vec2): Vec2 => [x * radii[0], y * radii[1]];
  let from = loop.at(-1)?.to ?? [0, 0];
  return loop.map((segment): Segment => {
    const start = from;
    from = segment.to;
    const to = squash(segment.to);
    if (segment.kind === 'line') return { kind: 'line', to };
    // Squashing moves directions by less than a quarter turn.
    const moved = (point: Vec2) => shortTurn(angleOf(point), angleOf(squash(point)));
    return { kind: 'arc', to, radii, sweep: segment.sweep + moved(segment.to) - moved(start) };
  });
}

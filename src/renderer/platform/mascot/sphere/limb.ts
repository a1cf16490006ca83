import { shortTurn, type Vec2, type Vec3 } from '../geometry/vectors.ts';
import type { Segment } from '../model.ts';

/**
 * The part of a closed outline on the unit ball that the viewer sees, closed along the ball's limb; null when all of
 * it lies behind. `limbAngle` is the direction in which the outline's middle lies: the limb is followed on that side.
 */
export function frontPart(loop: readonly Vec3[], limbAngle: number): Segment[] | null {
  const isFront = ([, , z]: Vec3) => z > 0;
  const first = loop[0];
  if (!first) return null;
  const entering = loop.findIndex(
    (point, index) => !isFront(point) && isFront(loop[(index + 1) % loop.length] ?? point),
  );
  if (entering < 0) return isFront(first) ? loop.map(([x, y]) => ({ kind: 'line', to: [x, y] })) : null;

  const segments: Segment[] = [];
  let firstEntry: Vec2 | undefined;
  let exit: Vec2 | undefined;
  let from = loop[entering] ?? first;
  for (let step = 1; step <= loop.length; step++) {
    const to = loop[(entering + step) % loop.length] ?? first;
    if (isFront(from)) {
      if (isFront(to)) segments.push({ kind: 'line', to: [to[0], to[1]] });
      else {
        exit = limbCrossing(from, to);
        segments.push({ kind: 'line', to: exit });
      }
    } else if (isFront(to)) {
      const entry = limbCrossing(from, to);
      if (exit) segments.push(limbArc(exit, entry, limbAngle));
      else firstEntry = entry;
      segments.push({ kind: 'line', to: [to[0], to[1]] });
    }
    from = to;
  }
  if (exit && firstEntry) segments.push(limbArc(exit, firstEntry, limbAngle));
  return segments;
}

/** Where an edge passes the plane through the ball's centre, moved out onto the limb. */
function limbCrossing([ax, ay, az]: Vec3, [bx, by, bz]: Vec3): Vec2 {
  const share = az / (az - bz);
  const [x, y] = [ax + (bx - ax) * share, ay + (by - ay) * share];
  const length = Math.hypot(x, y) || 1;
  return [x / length, y / length];
}

function limbArc(from: Vec2, to: Vec2, limbAngle: number): Segment {
  const start = Math.atan2(from[1], from[0]);
  const short = shortTurn(start, Math.atan2(to[1], to[0]));
  const long = short - Math.sign(short) * 2 * Math.PI;
  const awayFromEye = (sweep: number) => Math.abs(shortTurn(start + sweep / 2, limbAngle));
  return { kind: 'arc', to, radii: [1, 1], sweep: awayFromEye(short) <= awayFromEye(long) ? short : long };
}

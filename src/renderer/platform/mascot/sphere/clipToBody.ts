/*
 * Clips a closed outline to the body's ellipse, which is centred on the origin. The outline is cut
 * wherever it crosses the rim, each piece is judged inside or outside, and every run of outside
 * pieces is replaced by one arc along the rim. An outline that needs no cutting comes back as the
 * same object. Lines and arcs are both accepted, but an arc is taken to be part of a circle about
 * the origin.
 */
import { clamp } from '../../../../foundation/clamp.ts';
import { shortTurn, type Vec2 } from '../geometry/vectors.ts';
import type { Segment } from '../model.ts';
import { angleOf, type SegmentLoop, wholeEllipse } from './segments.ts';

interface Piece {
  start: Vec2;
  segment: Segment;
  /** The angle that the piece covers, seen from the centre. */
  sweep: number;
  isInside: boolean;
}

/** The part of an outline that lies on the body; null when none does. */
export function clipToBody(loop: SegmentLoop, radii: Vec2): SegmentLoop | null {
  // Most eyes lie well within, and lines between points of an ellipse never leave it.
  if (loop.every(({ kind, to }) => kind === 'line' && isOnBody(to, radii))) return loop;
  const pieces = cutAtRim(loop, radii);
  if (pieces.every(({ isInside }) => isInside)) return loop;
  // Looks for a piece where the outline enters the body. For index 0, `at(-1)` wraps round to the
  // last piece.
  const first = pieces.findIndex(({ isInside }, index) => isInside && !pieces.at(index - 1)?.isInside);
  if (first < 0) {
    // No entry means that all pieces lie outside. Their angles then add up to about a full turn if
    // the outline surrounds the body, which leaves the whole ellipse, or to about zero if it
    // passes beside it, which leaves nothing.
    const turn = pieces.reduce((sum, { sweep }) => sum + sweep, 0);
    return Math.abs(turn) > Math.PI ? wholeEllipse(radii, turn > 0 ? 1 : -1) : null;
  }

  const kept: Segment[] = [];
  let outside = 0;
  // Starting at an entry means that an outside run is never split between the end and the start of
  // the walk.
  const walk = [...pieces.slice(first), ...pieces.slice(0, first)];
  walk.forEach((piece, index) => {
    if (piece.isInside) {
      kept.push(piece.segment);
      return;
    }
    outside += piece.sweep;
    const next = walk[(index + 1) % walk.length];
    if (!next?.isInside) return;
    // The summed angle, not the shorter way between the two ends, decides the arc, so it follows
    // the rim on the side where the outline went.
    kept.push({ kind: 'arc', to: next.start, radii, sweep: outside });
    outside = 0;
  });
  return kept;
}

const isOnBody = ([x, y]: Vec2, [rx, ry]: Vec2) => (x / rx) ** 2 + (y / ry) ** 2 < 1;

function cutAtRim(loop: SegmentLoop, radii: Vec2): Piece[] {
  const pieces: Piece[] = [];
  // The outline is closed, so its first segment starts where its last one ends.
  let from = loop.at(-1)?.to ?? [0, 0];
  for (const segment of loop) {
    const pointAt = alongSegment(from, segment);
    const cuts = segment.kind === 'line' ? lineCuts(from, segment.to, radii) : arcCuts(from, segment, radii);
    let [start, done] = [from, 0];
    for (const share of [...cuts, 1]) {
      const to = share === 1 ? segment.to : pointAt(share);
      // The ends of a piece may lie on the rim itself, where rounding could decide either way; its
      // midpoint gives a clear answer.
      const isInside = isOnBody(pointAt((done + share) / 2), radii);
      const piece: Segment =
        segment.kind === 'line'
          ? { kind: 'line', to }
          : { ...segment, to, sweep: segment.sweep * (share - done) };
      const sweep = piece.kind === 'line' ? shortTurn(angleOf(start), angleOf(to)) : piece.sweep;
      pieces.push({ start, segment: piece, sweep, isInside });
      [start, done] = [to, share];
    }
    from = segment.to;
  }
  return pieces;
}

function alongSegment(from: Vec2, segment: Segment): (share: number) => Vec2 {
  if (segment.kind === 'line') {
    const [dx, dy] = [segment.to[0] - from[0], segment.to[1] - from[1]];
    return (share) => [from[0] + dx * share, from[1] + dy * share];
  }
  const [radius, start] = [segment.radii[0], angleOf(from)];
  return (share) => [
    radius * Math.cos(start + segment.sweep * share),
    radius * Math.sin(start + segment.sweep * share),
  ];
}

/** Cuts closer to an end than this would leave slivers. */
const margin = 1e-9;
const isWithin = (share: number) => share > margin && share < 1 - margin;

/**
 * Dividing by the radii turns the ellipse into a unit circle and leaves shares along the line
 * unchanged. From (0, 0) to (2, 0) with radii of 1, `squared` is 4, `half` 0 and `root` 4, giving
 * shares -0.5 and 0.5; the second is kept, at (1, 0). A line that misses or merely touches gives
 * no cuts.
 */
function lineCuts([ax, ay]: Vec2, [bx, by]: Vec2, [rx, ry]: Vec2): number[] {
  const [px, py] = [ax / rx, ay / ry];
  const [dx, dy] = [(bx - ax) / rx, (by - ay) / ry];
  const squared = dx * dx + dy * dy;
  const half = px * dx + py * dy;
  const root = half * half - squared * (px * px + py * py - 1);
  if (squared === 0 || root <= 0) return [];
  return [(-half - Math.sqrt(root)) / squared, (-half + Math.sqrt(root)) / squared].filter(isWithin);
}

/** A circle meets an ellipse at up to four angles, mirrored in both axes. */
function arcCuts(from: Vec2, arc: Segment & { kind: 'arc' }, [rx, ry]: Vec2): number[] {
  const radius = arc.radii[0];
  const difference = 1 / rx ** 2 - 1 / ry ** 2;
  // With equal radii the body is a circle about the same centre, so the arc cannot cross it, and
  // the division below would fail.
  if (Math.abs(difference) < 1e-12 || arc.sweep === 0) return [];
  const cosSquared = (1 / radius ** 2 - 1 / ry ** 2) / difference;
  if (cosSquared < 0 || cosSquared > 1) return [];
  const angle = Math.acos(clamp(Math.sqrt(cosSquared), 0, 1));
  const start = angleOf(from);
  const turn = 2 * Math.PI * Math.sign(arc.sweep);
  // Each meeting becomes a share of a full turn in the arc's own direction, then a share of the
  // arc. From 30° with a sweep of -180°, a meeting at 300° is a quarter turn on, so its share is
  // 0.5. Sorting matters because the pieces are cut in order.
  return [angle, Math.PI - angle, Math.PI + angle, -angle]
    .map((meeting) => ((((meeting - start) / turn) % 1) + 1) % 1)
    .map((share) => (share * turn) / arc.sweep)
    .filter(isWithin)
    .sort((a, b) => a - b);
}

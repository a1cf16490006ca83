/*
 * Builds the outlines of a body with its eyes cut out. Eyes that touch no rim stay as separate
 * holes. For the others, the stretches inside the body become notches, and their rim arcs mark
 * which parts of the rim are gone. The notches and the remaining rim are open pieces, which are
 * finally joined end to end into closed loops, so their ends must meet.
 */
import type { Vec2 } from '../geometry/vectors.ts';
import type { Segment } from '../model.ts';
import { angleOf, isRimArc, isSamePoint, type SegmentLoop, wholeEllipse } from './segments.ts';

/** An open stretch of the body's outline. */
interface Piece {
  from: Vec2;
  to: Vec2;
  segments: readonly Segment[];
}

interface RimArc {
  from: Vec2;
  sweep: number;
}

/** The outlines of a body whose eyes are holes: its rim, notched where an eye runs over it, and the holes inside. */
export function notchedBody(radii: Vec2, eyes: readonly SegmentLoop[]): SegmentLoop[] {
  const holes = eyes.filter((eye) => !eye.some((segment) => isRimArc(segment, radii)));
  const notching = eyes.filter((eye) => !holes.includes(eye));
  if (notching.length === 0) return [wholeEllipse(radii), ...holes];

  const notches: Piece[] = [];
  const covered: RimArc[] = [];
  const ends: Vec2[] = [];
  for (const eye of notching) {
    const first = eye.findIndex((segment) => isRimArc(segment, radii));
    // The walk begins just after a rim arc and ends with that same arc, so each inner stretch is
    // whole when the arc that closes it is reached.
    const walk = [...eye.slice(first + 1), ...eye.slice(0, first + 1)];
    let from = eye[first]?.to ?? [0, 0];
    let segments: Segment[] = [];
    for (const segment of walk) {
      if (segment.kind === 'line' || !isRimArc(segment, radii)) {
        segments.push(segment);
        continue;
      }
      const to = segments.at(-1)?.to ?? from;
      // Two rim arcs in a row leave no segments between them, and so no notch.
      if (segments.length > 0) notches.push({ from, to, segments });
      covered.push({ from: to, sweep: segment.sweep });
      ends.push(to, segment.to);
      [from, segments] = [segment.to, []];
    }
  }
  return [...joinPieces([...notches, ...remainingRim(radii, ends, covered)]), ...holes];
}

const fullTurn = 2 * Math.PI;
/**
 * The remainder of a negative number is negative in JavaScript; adding a turn brings -90° to 270°.
 */
const positive = (angle: number) => ((angle % fullTurn) + fullTurn) % fullTurn;

function remainingRim(radii: Vec2, ends: readonly Vec2[], covered: readonly RimArc[]): Piece[] {
  const sorted = ends
    .map((point) => ({ point, angle: positive(angleOf(point)) }))
    .sort((a, b) => a.angle - b.angle);
  // Multiplying by the sign measures along the arc's own direction. For an arc from 10° with a
  // sweep of -30°, the angle 0° lies 10° along it and is covered.
  const isCovered = (angle: number) =>
    covered.some(({ from, sweep }) => positive((angle - angleOf(from)) * Math.sign(sweep)) < Math.abs(sweep));
  const pieces: Piece[] = [];
  sorted.forEach(({ point: from, angle }, index) => {
    const next = sorted[index + 1] ?? sorted[0];
    if (!next) return;
    // The last end wraps to the first: from 350° to 10° is 10 - 350 + 360 = 20°.
    const sweep = next.angle - angle + (index + 1 === sorted.length ? fullTurn : 0);
    // No arc ends between neighbouring ends, so the middle speaks for the whole stretch. Ends that
    // coincide give no piece.
    if (sweep < 1e-9 || isCovered(angle + sweep / 2)) return;
    pieces.push({ from, to: next.point, segments: [{ kind: 'arc', to: next.point, radii, sweep }] });
  });
  return pieces;
}

/** Closes pieces into loops, turning round those that run the other way. */
function joinPieces(pieces: readonly Piece[]): SegmentLoop[] {
  const left = new Set(pieces);
  const loops: SegmentLoop[] = [];
  // A set skips entries deleted during its loop, so a piece already joined to an earlier outline
  // does not start another.
  for (const first of left) {
    left.delete(first);
    const segments = [...first.segments];
    let end = first.to;
    while (!isSamePoint(end, first.from)) {
      // Either end may match, because an eye can run round the opposite way to the rim.
      const next = [...left].find(({ from, to }) => isSamePoint(from, end) || isSamePoint(to, end));
      if (!next) break;
      left.delete(next);
      const turned = isSamePoint(next.from, end) ? next : reversed(next);
      segments.push(...turned.segments);
      end = turned.to;
    }
    loops.push(segments);
  }
  return loops;
}

function reversed({ from, to, segments }: Piece): Piece {
  // `starts[index]` is where segment `index` begins, which is where it must end once turned round.
  // Arcs also need their sweep negated, and the list its order reversed.
  const starts = [from, ...segments.map((segment) => segment.to)];
  const turned = segments.map((segment, index): Segment => {
    const start = starts[index] ?? from;
    return segment.kind === 'line'
      ? { kind: 'line', to: start }
      : { ...segment, to: start, sweep: -segment.sweep };
  });
  return { from: to, to: from, segments: turned.reverse() };
}

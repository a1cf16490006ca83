/*
 * Draws sample balls: painted and cut-out eyes at many turns, squashed bodies, proofs and glows.
 * Each eye is made as a ring on the unit ball, rotated, reduced to its front part and then clipped
 * to the body's ellipse. What remains is either painted over the whole ellipse or cut out of it.
 * The order matters, because the front part is closed along the unit circle and only clipping fits
 * it to other radii.
 */
import { botInks } from '../design/colors.ts';
import { eyeSpacing } from '../design/space.ts';
import { poseQuaternion, poseRotation, rotate } from '../geometry/rotation.ts';
import { normalize3, type Vec2, type Vec3 } from '../geometry/vectors.ts';
import type { Glow, MascotAppearance, SphereDrawing } from '../model.ts';
import type { Sheet, SheetCell } from '../sheet.ts';
import { svgText } from '../svg/element.ts';
import { sphereDocument } from '../svg/sphereDocument.ts';
import { clipToBody } from './clipToBody.ts';
import { sphereGlow } from './glow.ts';
import { frontPart } from './limb.ts';
import { notchedBody } from './notchedBody.ts';
import { sphereProof } from './proof.ts';
import { type SegmentLoop, segmentPath, wholeEllipse } from './segments.ts';

const size = 100;
const place = { x: 50, y: 50, radius: 45 };
const round: Vec2 = [1, 1];

/** A plain upright eye as a ring of points on the ball. */
function eyeOnBall(side: number): Vec3[] {
  return Array.from({ length: 40 }, (_, k) => {
    const angle = (k / 40) * 2 * Math.PI;
    // Shifting the upper and lower halves of a circle apart makes an upright pill: 0.13 + 0.172 =
    // 0.302 above and below the middle, and 0.13 to each side.
    const bend = Math.sin(angle) > 0 ? 0.172 : -0.172;
    const x = (side * eyeSpacing) / 2 + 0.13 * Math.cos(angle);
    const y = bend + 0.13 * Math.sin(angle);
    // The depth puts the point on the ball's front. It needs x² + y² to stay at or below 1, or the
    // root is not a number.
    return normalize3([x, y, Math.sqrt(1 - x * x - y * y)]);
  });
}

function ball(yaw: number, pitch: number, appearance: MascotAppearance, radii = round, extra = {}): string {
  const rotation = poseRotation({ yaw, pitch, roll: 0 });
  const eyes = [-1, 1].flatMap((side): SegmentLoop[] => {
    const loop = eyeOnBall(side).map((point) => rotate(rotation, point));
    // Just the direction of the eye's middle on screen is used, so this point need not lie exactly
    // on the ball. It tells `frontPart` which side of the limb to follow.
    const [x, y] = rotate(rotation, [(side * eyeSpacing) / 2, 0, 0.97]);
    const seen = frontPart(loop, Math.atan2(y, x));
    const clipped = seen && clipToBody(seen, radii);
    return clipped ? [clipped] : [];
  });
  const pathOf = (loops: readonly SegmentLoop[]) => loops.map((loop) => segmentPath(loop, place)).join('');
  // `extra` is spread last so that a cell can replace what was computed, as the glow cells do by
  // blanking the eyes.
  const drawing: SphereDrawing = {
    size,
    body: pathOf(appearance.cutout ? notchedBody(radii, eyes) : [wholeEllipse(radii)]),
    eyes: appearance.cutout ? '' : pathOf(eyes),
    glow: null,
    proof: null,
    ...extra,
  };
  // Counting up gives each drawing its own name, "ball1", then "ball2", even when the sheet's
  // cells are built again.
  cells += 1;
  return svgText(sphereDocument(drawing, appearance, `ball${cells}`));
}

/**
 * Declared below `ball`, which is fine because `ball` first runs when the sheet's `cells` is
 * called, after the module has loaded.
 */
let cells = 0;
const painted = { ink: botInks.blue.dark, cutout: false };
const cut = { ink: botInks.yellow.dark, cutout: true };
const glow: Glow = { midT: 0.5, halo: 0.7, rim: '#ffd9a0', ramp: ['#fff6e0', '#ffc46b', '#f08a4b'] };

export const sheet: Sheet = {
  columns: 10,
  cells: () => {
    const yaws = [0, 30, 50, 60, 70, 80, 90, 100, 110, 130];
    // The proof is computed for a roll of 10, while the ball beneath it is drawn with a roll of 0.
    const proofs = [0, 30, 60, 90, 140].map((yaw): SheetCell => {
      const frame = { quat: poseQuaternion({ yaw, pitch: 20, roll: 10 }) };
      const proof = sphereProof(frame, painted, round, place, size);
      return { label: `proof ${yaw}`, svg: ball(yaw, 20, painted, round, { proof }) };
    });
    return [
      ...yaws.map((yaw) => ({ label: `painted ${yaw}`, svg: ball(yaw, 0, painted) })),
      ...yaws.map((yaw) => ({ label: `cut out ${yaw}`, svg: ball(yaw, 0, cut) })),
      ...yaws.map((yaw) => ({ label: `up ${yaw}`, svg: ball(yaw / 3, yaw, cut) })),
      ...yaws.map((yaw) => ({ label: `squashed ${yaw}`, svg: ball(yaw, 10, cut, [1.1, 0.85]) })),
      ...proofs,
      { label: 'glow', svg: ball(0, 0, painted, round, { eyes: '', glow: sphereGlow(glow, round, place) }) },
      {
        label: 'glow squashed',
        svg: ball(0, 0, painted, [1.1, 0.85], { eyes: '', glow: sphereGlow(glow, [1.1, 0.85], place) }),
      },
    ];
  },
};

import { lazy } from '../../../../foundation/lazy.ts';
import { mixColors, plainColorOf } from '../design/paint.ts';
import { quaternionRotation, rotate } from '../geometry/rotation.ts';
import type { Vec2, Vec3 } from '../geometry/vectors.ts';
import type { MascotAppearance, MascotFrame, SphereDrawing } from '../model.ts';
import { brightness, litInk } from '../solids/lighting.ts';
import { fitShading } from '../solids/shadeRamp.ts';
import { type EllipseArc, ellipseArcPath } from './ellipseArc.ts';
import { overEllipse } from './glow.ts';
import type { BallPlace } from './segments.ts';

/** A circle on the unit ball: its middle, and two vectors from there to the circle, a quarter turn apart. */
interface Circle {
  middle: Vec3;
  a: Vec3;
  b: Vec3;
}

const parallel = (latitude: number): Circle => {
  const radius = Math.cos(latitude);
  return { middle: [0, Math.sin(latitude), 0], a: [radius, 0, 0], b: [0, 0, radius] };
};
const meridian = (longitude: number): Circle => ({
  middle: [0, 0, 0],
  a: [Math.sin(longitude), 0, Math.cos(longitude)],
  b: [0, 1, 0],
});

const equator = parallel(0);
const grid: readonly Circle[] = [
  ...[-60, -30, 30, 60].map((degrees) => parallel((degrees * Math.PI) / 180)),
  ...[0, 30, 60, 90, 120, 150].map((degrees) => meridian((degrees * Math.PI) / 180)),
];

/** Where on the screen the light comes from, and how far from the ball's middle it is strongest. */
const lightAngle = Math.atan2(0.72, -0.42);
const lightFocus = 0.55;

const ramp = lazy(() =>
  fitShading({
    focus: lightFocus,
    lighting: (along, across) => {
      const [cos, sin] = [Math.cos(lightAngle), Math.sin(lightAngle)];
      const [x, y] = [along * cos - across * sin, along * sin + across * cos];
      return brightness([x, y, Math.sqrt(Math.max(0, 1 - x * x - y * y))]);
    },
  }),
);

/** A shaded ball with lines that show how it turns. */
export function sphereProof(
  frame: Pick<MascotFrame, 'quat'>,
  { ink }: MascotAppearance,
  radii: Vec2,
  place: BallPlace,
  size: number,
): NonNullable<SphereDrawing['proof']> {
  const rotation = quaternionRotation(frame.quat);
  const pathOf = (circle: Circle) => {
    const arc = visibleArc(
      {
        middle: rotate(rotation, circle.middle),
        a: rotate(rotation, circle.a),
        b: rotate(rotation, circle.b),
      },
      radii,
    );
    return arc ? ellipseArcPath(arc, place) : '';
  };
  const lit = litInk(ink);
  const color = luminance(lit) > 0.6 ? '#000000' : '#ffffff';
  const width = Math.max(0.5, size * 0.006);
  return {
    light: {
      transform: overEllipse(radii, place, lightAngle),
      focus: lightFocus,
      stops: ramp().map(({ offset, shade }) => ({
        offset,
        color: mixColors('#000000', lit, shade),
        opacity: 1,
      })),
    },
    lines: [
      { d: grid.map(pathOf).join(''), color, width, opacity: 0.28 },
      { d: pathOf(equator), color, width: width * 1.8, opacity: 0.6 },
    ],
  };
}

/** The stretch of a turned circle that faces the viewer, as seen on a body of these radii. */
function visibleArc({ middle, a, b }: Circle, [rx, ry]: Vec2): EllipseArc | null {
  const flat = ([x, y]: Vec3): Vec2 => [x * rx, y * ry];
  const whole = { center: flat(middle), a: flat(a), b: flat(b) };
  const reach = Math.hypot(a[2], b[2]);
  if (middle[2] <= -reach) return null;
  if (middle[2] >= reach) return { ...whole, from: 0, to: 2 * Math.PI };
  const nearest = Math.atan2(b[2], a[2]);
  const half = Math.acos(-middle[2] / reach);
  return { ...whole, from: nearest - half, to: nearest + half };
}

function luminance(color: string): number {
  const { r, g, b } = plainColorOf(color) ?? { r: 255, g: 255, b: 255 };
  return (0.2126 * r + 0.7152 * g + 0.0722 * b) / 255;
}

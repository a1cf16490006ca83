import { unreachable } from '../../../../foundation/errors/unreachable.ts';
import { bodies, type SolidSpec } from '../design/bodies.ts';
import { bodyDesignLoops, bodyLoops } from '../design/bodyLoops.ts';
import { designHalf } from '../design/space.ts';
import { boundsOf } from '../geometry/polygons.ts';
import type { Vec2 } from '../geometry/vectors.ts';
import type { Ball, BodyKey } from '../model.ts';
import { chordWidth } from './chordWidth.ts';
import {
  eyesAroundAxis,
  eyesAroundUpright,
  eyesOnFront,
  type FlatEyes,
  type Height,
  type Wrap,
} from './eyesOnSolids.ts';
import { loftHeight, loftRings } from './loft.ts';
import type { Projection } from './projection.ts';
import { silhouetteSource } from './silhouetteSource.ts';

type PlaceEyes = (eyes: FlatEyes, projection: Projection) => Vec2[][];

const placers = new Map<BodyKey, PlaceEyes>();

/** Two flat eyes on a solid body's front, as polygons in the drawing. */
export function bodyEyes(body: BodyKey, eyes: FlatEyes, projection: Projection): Vec2[][] {
  const { silhouette } = bodies[body];
  if (silhouette.kind !== 'solid') return [];
  const place = placers.get(body) ?? placerOf(body, silhouette.solid);
  placers.set(body, place);
  return place(eyes, projection);
}

function placerOf(body: BodyKey, spec: SolidSpec): PlaceEyes {
  const [outline = []] = bodyLoops(body);
  const onFront =
    (height: Height): PlaceEyes =>
    (eyes, projection) =>
      eyesOnFront(height, eyes, projection);
  switch (spec.kind) {
    case 'extrusion':
    case 'roundedSlab':
      return onFront(() => spec.halfDepth);
    case 'crystal':
      return onFront(() => crystalFront);
    case 'loft':
      return onFront(loftHeight(loftRings(outline, spec.depth)));
    case 'inscribedBalls':
      return onFront(ballsHeight(silhouetteSource(body).balls));
    case 'revolve': {
      const wrap = uprightWrap(body);
      return (eyes, projection) => eyesAroundUpright(wrap, eyes, projection);
    }
    case 'pill': {
      const wrap = pillWrap(silhouetteSource(body).balls, spec.axis);
      const around = spec.axis === 'x' ? eyesAroundAxis : eyesAroundUpright;
      return (eyes, projection) => around(wrap, eyes, projection);
    }
    default:
      return unreachable(spec);
  }
}

/** Distance of the crystal's front side from its axis. */
const crystalFront = 0.52 * Math.cos(Math.PI / 6) + 0.12;

const ballsHeight =
  (balls: readonly Ball[]): Height =>
  (x, y) =>
    balls.reduce((most, { center: [cx, cy, cz], radius }) => {
      const squared = radius * radius - (x - cx) ** 2 - (y - cy) ** 2;
      return squared > 0 ? Math.max(most, cz + Math.sqrt(squared)) : most;
    }, 0);

function uprightWrap(body: BodyKey): Wrap {
  const [design = []] = bodyDesignLoops(body);
  const widthAt = chordWidth(design);
  const { top, bottom } = boundsOf(design);
  const radiusAtX = (height: number) =>
    Math.max(0, widthAt(designHalf - height * designHalf) / 2 / designHalf);
  const faceRadius = radiusAtX(bodies[body].face.lift);
  return {
    wrapR: faceRadius,
    wrapX0: (designHalf - bottom) / designHalf + 0.04,
    wrapX1: (designHalf - top) / designHalf - 0.04,
    radiusAtX,
  };
}

function pillWrap(balls: readonly Ball[], axis: 'x' | 'y'): Wrap {
  const along = balls.map(({ center: [x, y], radius }) => ({ at: axis === 'x' ? x : y, radius }));
  const wrapR = Math.max(...along.map(({ radius }) => radius));
  return {
    wrapR,
    wrapX0: Math.min(...along.map(({ at, radius }) => at - radius)) + 0.04,
    wrapX1: Math.max(...along.map(({ at, radius }) => at + radius)) - 0.04,
    radiusAtX: (x) =>
      Math.sqrt(along.reduce((most, { at, radius }) => Math.max(most, radius * radius - (x - at) ** 2), 0)),
  };
}

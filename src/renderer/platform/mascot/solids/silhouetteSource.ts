/*
 * Gathers the data that a body's outline is found from: sample points, balls or a skin, depending
 * on how its solid is described. Each source begins as the empty one and has a single field filled
 * in. Sources are built on first request and kept by body, so callers share one object, including
 * the `seen` lists of a skin, which are overwritten for each pose.
 */
import { unreachable } from '../../../../foundation/errors/unreachable.ts';
import { bodies, type SolidSpec } from '../design/bodies.ts';
import { bodyDesignLoops, bodyLoops, cloudOutline } from '../design/bodyLoops.ts';
import type { BodyKey } from '../model.ts';
import { inscribedBalls, pillBalls } from './balls.ts';
import { crystalPoints } from './crystal.ts';
import { bevelRings } from './extrusion.ts';
import { loftRings } from './loft.ts';
import { revolveRings } from './revolve.ts';
import { roundedSlabPoints } from './roundedSlab.ts';
import type { SilhouetteSource } from './silhouette.ts';
import { createSkin } from './skin.ts';

const nothing: SilhouetteSource = { samples: [], isLoop: false, balls: [], skin: null };

const ball: SilhouetteSource = { ...nothing, balls: [{ center: [0, 0, 0], radius: 1 }] };

const sources = new Map<BodyKey, SilhouetteSource>();

/** What the outline of a solid body or a ball is found from. */
export function silhouetteSource(body: BodyKey): SilhouetteSource {
  const { silhouette } = bodies[body];
  // Neither pose nor size enters a source, so the body alone is enough as a key. A body that is
  // not solid gets the shared unit ball.
  const known = sources.get(body) ?? (silhouette.kind === 'solid' ? sourceOf(body, silhouette.solid) : ball);
  sources.set(body, known);
  return known;
}

function sourceOf(body: BodyKey, spec: SolidSpec): SilhouetteSource {
  // Just the first loop of each list is used; the defaults turn a missing loop into an empty
  // outline.
  const [outline = []] = bodyLoops(body);
  const [design = []] = bodyDesignLoops(body);
  switch (spec.kind) {
    case 'extrusion':
      return { ...nothing, samples: bevelRings(outline, spec.halfDepth, spec.bevel).flat() };
    case 'roundedSlab':
      return { ...nothing, samples: roundedSlabPoints(outline, spec.halfDepth, spec.edge) };
    case 'crystal':
      return { ...nothing, samples: crystalPoints() };
    case 'revolve':
      return { ...nothing, skin: createSkin(revolveRings(design)) };
    case 'loft':
      return { ...nothing, skin: createSkin(loftRings(outline, spec.depth).rings) };
    case 'pill':
      return { ...nothing, balls: pillBalls(outline, spec.axis) };
    case 'inscribedBalls':
      return { ...nothing, balls: inscribedBalls(cloudOutline()) };
    default:
      return unreachable(spec);
  }
}

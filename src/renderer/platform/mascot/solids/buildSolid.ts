import { unreachable } from '../../../../foundation/errors/unreachable.ts';
import type { SolidSpec } from '../design/bodies.ts';
import { bodyLoops, cloudOutline } from '../design/bodyLoops.ts';
import type { Balls, BodyKey, Mesh } from '../model.ts';
import { inscribedBalls, pillBalls } from './balls.ts';
import { crystalPoints } from './crystal.ts';
import { extrusionMesh } from './extrusion.ts';
import { hullMesh } from './hullMesh.ts';
import { loftMesh } from './loft.ts';
import { revolveMesh } from './revolve.ts';
import { roundedSlabPoints } from './roundedSlab.ts';

/** A body's solid form, for shading. */
export function buildSolid(body: BodyKey, spec: SolidSpec): Mesh | Balls {
  if (spec.kind === 'inscribedBalls') {
    return { kind: 'balls', balls: inscribedBalls(cloudOutline()) };
  }
  const [outline = []] = bodyLoops(body);
  switch (spec.kind) {
    case 'extrusion':
      return extrusionMesh(outline, spec.halfDepth, spec.bevel);
    case 'revolve':
      return revolveMesh(outline);
    case 'roundedSlab':
      return hullMesh(roundedSlabPoints(outline, spec.halfDepth, spec.edge));
    case 'pill':
      return { kind: 'balls', balls: pillBalls(outline, spec.axis) };
    case 'crystal':
      return hullMesh(crystalPoints());
    case 'loft':
      return loftMesh(outline, spec.depth);
    default:
      return unreachable(spec);
  }
}

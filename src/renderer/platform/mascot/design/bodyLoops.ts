import { simplifyLoop } from '../geometry/simplifyLoop.ts';
import type { Loop } from '../geometry/polygons.ts';
import type { BodyKey } from '../model.ts';
import { flattenLoops } from '../svg/flattenPath.ts';
import { bodies } from './bodies.ts';
import { toBody } from './space.ts';

/** In body units: a tenth of a pixel on the largest marks, and no edge long enough to look straight when it bends. */
const tolerance = { deviation: 0.0025, edge: 0.12 };

const designLoops = new Map<BodyKey, readonly Loop[]>();
const normalLoops = new Map<BodyKey, readonly Loop[]>();

/** A body's flat outline in design space; its first loop is the body itself. */
export function bodyDesignLoops(body: BodyKey): readonly Loop[] {
  const { outline } = bodies[body];
  const known = designLoops.get(body) ?? flattenLoops(typeof outline === 'string' ? outline : outline());
  designLoops.set(body, known);
  return known;
}

/** The same outline in body units, y up, with no more points than it needs. */
export function bodyLoops(body: BodyKey): readonly Loop[] {
  const known =
    normalLoops.get(body) ?? bodyDesignLoops(body).map((loop) => simplifyLoop(loop.map(toBody), tolerance));
  normalLoops.set(body, known);
  return known;
}

/** What the puffy body is blown up from. */
export const cloudOutline = (): Loop => bodyDesignLoops('cloud')[0] ?? [];

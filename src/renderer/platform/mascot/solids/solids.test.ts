/*
 * Checks the solids over all avatar shapes: that outlines stay well formed as a body turns, that
 * eyes show in front and vanish behind, and that faces close up into a surface. Lengths are
 * brought back to design units with `spriteUnit`, so the limits do not depend on `side`.
 */
import { expect, test } from 'vitest';
import { allAvatarShapes } from '../../../../foundation/model/bots/avatarShapes.ts';
import { bodies } from '../design/bodies.ts';
import { spriteUnit } from '../design/space.ts';
import { signedArea } from '../geometry/polygons.ts';
import { bodyGeometry, eyesOnBody } from './bodyGeometry.ts';
import { buildSolid } from './buildSolid.ts';

const side = 128;
const appearance = { ink: '#9386f2', cutout: false };
const eyes = {
  loops: [-0.2, 0.2].map(
    (x) =>
      [
        [x, 0],
        [x + 0.1, 0],
        [x + 0.1, 0.2],
        [x, 0.2],
      ] as const,
  ),
  shiftY: 0,
};

/**
 * Seven yaws by three pitches make 21 poses; a roll of 40 comes with a pitch of 30 only.
 */
const poses = [0, 17, 45, 90, 133, 180, 271].flatMap((yaw) =>
  [0, 30, -75].map((pitch) => ({ yaw, pitch, roll: pitch === 30 ? 40 : 0 })),
);

test.each(allAvatarShapes)('the outline of %s never folds over or grows a spike', (body) => {
  for (const pose of poses) {
    const { outline } = bodyGeometry(body, pose, side, appearance);
    const seen = outline.map(
      ([x, y]) => [(x - side / 2) / spriteUnit(side), (y - side / 2) / spriteUnit(side)] as const,
    );
    // Outlines may run either way round; multiplying by this sign makes a forward step positive
    // for both.
    const direction = Math.sign(signedArea(seen));
    const turns = seen.map(([ax, ay], index) => {
      const [bx, by] = seen[(index + 1) % seen.length] ?? [ax, ay];
      // The cross product is negative where an edge runs backwards as seen from the middle, which
      // is how a fold shows. The limit of -0.001 leaves room for edges that point almost straight
      // at the middle.
      return (ax * by - ay * bx) * direction;
    });
    const reaches = seen.map((point) => Math.hypot(...point));
    const where = JSON.stringify(pose);
    expect(Math.min(...turns), where).toBeGreaterThan(-0.001);
    expect(Math.min(...reaches), where).toBeGreaterThan(0.3);
    expect(Math.max(...reaches), where).toBeLessThan(1.4);
  }
});

test('a body has two eyes in front and none behind', () => {
  for (const body of allAvatarShapes) {
    if (bodies[body].silhouette.kind === 'sphere') continue;
    expect(eyesOnBody(body, { yaw: 10, pitch: 5, roll: 0 }, side, eyes), body).toHaveLength(2);
    expect(eyesOnBody(body, { yaw: 180, pitch: 0, roll: 0 }, side, eyes), body).toHaveLength(0);
  }
});

test('solids are closed: each edge of a face is met by one neighbour', () => {
  for (const body of allAvatarShapes) {
    const { silhouette } = bodies[body];
    // Lofts are left out here, and solids made of balls below, since those have no faces to
    // compare.
    if (silhouette.kind !== 'solid' || silhouette.solid.kind === 'loft') continue;
    const solid = buildSolid(body, silhouette.solid);
    if (solid.kind === 'balls') continue;
    const edges = solid.faces.flatMap(({ corners }) =>
      corners.map((corner, index) => `${corner} ${corners[(index + 1) % corners.length]}`),
    );
    // Edges keep their direction. A repeated one would shrink the set, and "3 7" needs a "7 3"
    // from the neighbouring face, so faces must also agree on which way round they run.
    const known = new Set(edges);
    expect(known.size, body).toBe(edges.length);
    expect(
      edges.filter((edge) => !known.has(edge.split(' ').reverse().join(' '))),
      body,
    ).toEqual([]);
  }
});

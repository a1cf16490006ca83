import { defaultZoom, designHalf } from '../design/space.ts';
import { bodyCenter } from '../engine/sphereRenderer.ts';
import { mix2, type Vec2 } from '../geometry/vectors.ts';
import type { ActivitySnapshot, BodyKey, MarkComposite, MascotAppearance, MascotFrame } from '../model.ts';
import { activityMorph } from './activityMorph.ts';
import { blendEyes, type WeightedShape } from './blendEyes.ts';
import { markShape } from './markShape.ts';
import { blendLoops, pointAt, sampleOutline, stationsOf } from './stations.ts';

export interface CompositeInput {
  /** The pose of the bodies; its own `body` is ignored. */
  frame: MascotFrame;
  bodies: readonly { body: BodyKey; weight: number }[];
  morph: ActivitySnapshot | null;
  appearance: MascotAppearance;
}

/** A body on its way to another shape, into a glyph, or both. */
export function composeMark(
  { frame, bodies, morph, appearance }: CompositeInput,
  size: number,
  displaySize = size,
): MarkComposite {
  const [center, radius] = [bodyCenter(frame, size), (frame.zoom * size) / 2];
  const markScale = (defaultZoom * size) / 2 / designHalf;
  const activity = morph && activityMorph(morph, displaySize);
  const round = activity?.round ?? 0;
  // Bodies that have melted into a glyph can't be seen, and finding their outlines takes time.
  const isMelted = round === 1 && !frame.eyes;
  const shapes = (isMelted ? [] : bodies)
    .map(({ body, weight }): WeightedShape => {
      return { shape: markShape({ ...frame, body }, size, appearance), weight };
    })
    .sort((a, b) => b.weight - a.weight);

  const stations = stationsOf(shapes.map(({ shape }) => shape));
  const blended = blendLoops(
    shapes.map(({ shape, weight }) => ({ weight, loop: sampleOutline(shape, stations) })),
  );
  const body = stations.map((angle, index): Vec2 => {
    const ball = pointAt(angle, radius);
    const [x, y] = mix2(blended[index] ?? ball, ball, round);
    return [center[0] + x, center[1] + y];
  });
  const [alone] = shapes.length === 1 ? shapes : [];
  return {
    size,
    center,
    body,
    eyes: alone ? alone.shape.eyes : blendEyes(shapes),
    painted: alone?.shape.painted ?? [],
    paintedOpacity: 1 - round,
    head: activity?.head(radius / markScale, markScale) ?? null,
    parts: activity?.parts ?? [],
    markScale,
    zoom: activity?.zoom ?? 1,
  };
}

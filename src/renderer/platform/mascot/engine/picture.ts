import { bodies } from '../design/bodies.ts';
import type { MarkComposite, MascotAppearance, MascotFrame, SolidSprite, SphereDrawing } from '../model.ts';
import type { SvgElement } from '../svg/element.ts';
import { markDocument } from '../svg/markDocument.ts';
import { solidDocument } from '../svg/solidDocument.ts';
import { sphereDocument } from '../svg/sphereDocument.ts';
import { solidSprite } from './solidRenderer.ts';
import { sphereDrawing } from './sphereRenderer.ts';

/** What a mascot looks like at one instant; it may be shown in several places, each with ids of its own. */
export type MascotPicture =
  | { kind: 'sphere'; drawing: SphereDrawing }
  | { kind: 'solid'; sprite: SolidSprite }
  | { kind: 'mark'; mark: MarkComposite };

export function framePicture(
  frame: MascotFrame,
  appearance: MascotAppearance,
  size: number,
  options: { isProof: boolean; detail?: number },
): MascotPicture {
  return bodies[frame.body].silhouette.kind === 'sphere'
    ? { kind: 'sphere', drawing: sphereDrawing(frame, appearance, size, options) }
    : { kind: 'solid', sprite: solidSprite(frame, appearance, size, options) };
}

export function pictureDocument(
  picture: MascotPicture,
  appearance: MascotAppearance,
  id: string,
  displaySize: number,
): SvgElement {
  if (picture.kind === 'sphere') return sphereDocument(picture.drawing, appearance, id, displaySize);
  if (picture.kind === 'solid') return solidDocument(picture.sprite, appearance, id, displaySize);
  return markDocument(picture.mark, appearance, id, displaySize);
}

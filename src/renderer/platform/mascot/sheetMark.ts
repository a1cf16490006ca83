import { drawingScale } from './design/space.ts';
import { framePicture, pictureDocument } from './engine/picture.ts';
import { stillFrame } from './engine/stillFrame.ts';
import { type BodyPose, poseQuaternion } from './geometry/rotation.ts';
import type { BodyKey, MascotAppearance, MascotFrame } from './model.ts';
import { svgText } from './svg/element.ts';

interface SheetMark {
  body: BodyKey;
  appearance: MascotAppearance;
  /** Side of the picture; the body nearly fills it. */
  size: number;
  pose?: Partial<BodyPose>;
  eyes?: MascotFrame['eyes'];
  isProof?: boolean;
}

let count = 0;

/** A resting Bot, for the sheets that show bodies and eyes. */
export function sheetMark({ body, appearance, size, pose, eyes, isProof = false }: SheetMark): string {
  const still = stillFrame(body);
  const quat = poseQuaternion({ yaw: 0, pitch: 0, roll: 0, ...pose });
  const frame = { ...still, quat, eyes: eyes ?? still.eyes };
  const drawingSize = size * drawingScale;
  const picture = framePicture(frame, appearance, drawingSize, { isProof });
  count += 1;
  const drawing = pictureDocument(picture, appearance, `mark${count}`, drawingSize);
  const margin = (size - drawingSize) / 2;
  return svgText(drawing).replace('<svg', `<svg x="${margin}" y="${margin}"`);
}

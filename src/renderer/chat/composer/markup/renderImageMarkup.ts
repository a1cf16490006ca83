import { invariant } from '../../../../foundation/errors/invariant.ts';
import type { Mark } from '../../../client/answers/imageMarks.ts';
import {
  BADGE_PX,
  badgeCornerOf,
  ink,
  type NumberedMark,
  numberedMarksOf,
  type Size,
  scaleRect,
  strokePathOf,
} from './marks.ts';

const LONGEST_SIDE_PX = 2048;
/** At this size of the image's longer side, the ink has its plain widths. */
const PLAIN_INK_SIDE_PX = 800;

interface Sheet {
  context: OffscreenCanvasRenderingContext2D;
  size: Size;
  scale: number;
}

function drawMark({ context, size, scale }: Sheet, mark: Mark): void {
  context.strokeStyle = context.fillStyle = mark.hue;
  if (mark.kind === 'stroke') {
    context.lineCap = context.lineJoin = 'round';
    context.lineWidth = ink.strokeWidth * scale;
    context.globalAlpha = ink.strokeAlpha;
    context.stroke(new Path2D(strokePathOf(mark.points, size)));
  } else if (mark.kind === 'region') {
    const { x, y, width, height } = scaleRect(mark.rect, size);
    context.beginPath();
    context.roundRect(x, y, width, height, 2 * scale);
    context.globalAlpha = ink.regionOpacity * ink.fillAlpha;
    context.fill();
    context.globalAlpha = ink.regionOpacity;
    context.setLineDash(ink.dashes.map((length) => length * scale));
    context.lineWidth = scale;
    context.stroke();
  }
}

function drawMarkupBadge({ context, size, scale }: Sheet, mark: NumberedMark, label: string): void {
  const side = BADGE_PX * scale;
  const { x, y } = badgeCornerOf(mark, size, side);
  context.beginPath();
  context.roundRect(x, y, side, side, [side / 2, side / 2, side / 2, 2 * scale]);
  context.strokeStyle = '#ffffff';
  context.lineWidth = 4 * scale;
  context.shadowColor = 'rgba(0, 0, 0, 0.22)';
  context.shadowBlur = 2 * scale;
  context.shadowOffsetY = scale;
  context.stroke();
  context.shadowColor = 'transparent';
  context.fillStyle = mark.hue;
  context.fill();
  context.fillStyle = '#ffffff';
  context.font = `600 ${12 * scale}px system-ui, sans-serif`;
  context.textAlign = 'center';
  context.textBaseline = 'middle';
  context.fillText(label, x + side / 2, y + side / 2);
}

/** A PNG copy of the image with the marks drawn into it. */
export async function renderImageMarkup(image: Blob, marks: readonly Mark[]): Promise<Blob> {
  const bitmap = await createImageBitmap(image);
  try {
    const shrink = Math.min(1, LONGEST_SIDE_PX / Math.max(bitmap.width, bitmap.height));
    const sideOf = (px: number) => Math.max(1, Math.round(px * shrink));
    const size = { width: sideOf(bitmap.width), height: sideOf(bitmap.height) };
    const canvas = new OffscreenCanvas(size.width, size.height);
    const context = canvas.getContext('2d');
    invariant(context, 'A new canvas has no 2D context');
    const sheet = {
      context,
      size,
      scale: Math.max(1, Math.max(size.width, size.height) / PLAIN_INK_SIDE_PX),
    };
    const inOwnState = (draw: () => void) => {
      context.save();
      draw();
      context.restore();
    };
    context.drawImage(bitmap, 0, 0, size.width, size.height);
    for (const mark of marks) inOwnState(() => drawMark(sheet, mark));
    numberedMarksOf(marks).forEach((mark, index) =>
      inOwnState(() => drawMarkupBadge(sheet, mark, `${index + 1}`)),
    );
    return await canvas.convertToBlob({ type: 'image/png' });
  } finally {
    bitmap.close();
  }
}

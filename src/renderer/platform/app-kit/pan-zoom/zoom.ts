import { clamp } from '../../../../foundation/clamp.ts';

export interface Size {
  width: number;
  height: number;
}

/** The content's scale, and the offset of its top left corner in the viewport. */
export interface Transform {
  scale: number;
  x: number;
  y: number;
}

export interface Sizes {
  content: Size;
  viewport: Size;
}

const MARGIN_PX = 48;
const LARGEST_FIT = 1.5;
const LARGEST_SCALE = 8;
/**
 * Up to this multiple of the fitted size, the content counts as fitted: as many steps in as out end a little beside it.
 */
export const FITTED_UP_TO = 1.01;
/** How much a press of a button or key zooms. */
export const ZOOM_STEP = 1.25;

const fitScale = ({ content, viewport }: Sizes) =>
  clamp(
    Math.min(
      (viewport.width - 2 * MARGIN_PX) / content.width,
      (viewport.height - 2 * MARGIN_PX) / content.height,
    ),
    0.001,
    LARGEST_FIT,
  );

const centred = (scale: number, { content, viewport }: Sizes): Transform => ({
  scale,
  x: (viewport.width - content.width * scale) / 2,
  y: (viewport.height - content.height * scale) / 2,
});

export const fitted = (sizes: Sizes): Transform => centred(fitScale(sizes), sizes);

/** The content can be moved until its edge is in the middle of the viewport, so it is never lost from sight. */
export const clamped = ({ scale, x, y }: Transform, { content, viewport }: Sizes): Transform => ({
  scale,
  x: clamp(x, viewport.width / 2 - content.width * scale, viewport.width / 2),
  y: clamp(y, viewport.height / 2 - content.height * scale, viewport.height / 2),
});

export const panned = ({ scale, x, y }: Transform, dx: number, dy: number): Transform => ({
  scale,
  x: x + dx,
  y: y + dy,
});

/** What lies at the anchor stays there. Once all of the content can be seen, it is centred instead. */
export function zoomed(
  from: Transform,
  factor: number,
  sizes: Sizes,
  anchor = { x: sizes.viewport.width / 2, y: sizes.viewport.height / 2 },
): Transform {
  const fit = fitScale(sizes);
  const scale = clamp(from.scale * factor, fit / 2, LARGEST_SCALE);
  if (scale <= fit * FITTED_UP_TO) return centred(scale, sizes);
  const growth = scale / from.scale;
  return { scale, x: anchor.x - (anchor.x - from.x) * growth, y: anchor.y - (anchor.y - from.y) * growth };
}

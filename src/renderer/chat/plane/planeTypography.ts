import type { FontSpec } from '../../platform/text/textWidth.ts';
import type { LayoutEpoch } from '../scroller/layout/types.ts';

/** The engine derives an epoch from it for each width. */
export const planeEpochHost: LayoutEpoch = { id: 'tamb-chat-plane-v1', contentWidthPx: 0 };

export type PlaneFace = 'body' | 'cell' | 'semiboldCell' | 'small';

/** Read from the page's style: a canvas that measured in another font than the painted one would be of no use. */
export function planeTypography(): Record<PlaneFace, FontSpec> {
  const style = getComputedStyle(document.documentElement);
  const inheritedSpacingPx = Number.parseFloat(style.letterSpacing) || 0;
  const face = (weight: number, size: string, letterSpacingPx: number): FontSpec => ({
    font: `${weight} ${style.getPropertyValue(`--mivren-font-size-${size}`) || '15px'} ${style.fontFamily}`,
    letterSpacingPx,
  });
  return {
    body: face(400, 'transcript', inheritedSpacingPx),
    cell: face(400, 'base', 0),
    semiboldCell: face(600, 'base', 0),
    small: face(400, 'xs', 0),
  };
}

import type { FontSpec } from '../../platform/text/textWidth.ts';
import { proseMeasures } from '../markdown/proseMeasures.ts';
import type { LayoutEpoch } from '../scroller/layout/types.ts';

/** The engine derives an epoch from it for each width. */
export const planeEpochHost: LayoutEpoch = { id: 'tamb-chat-plane-v1', contentWidthPx: 0 };

export type PlaneFace =
  'body' | 'heading1' | 'heading2' | 'heading3' | 'cell' | 'semiboldCell' | 'button' | 'small';

/** Read from the page's style: a canvas that measured in another font than the painted one would be of no use. */
export function planeTypography(): Record<PlaneFace, FontSpec> {
  const style = getComputedStyle(document.documentElement);
  const inheritedSpacingPx = Number.parseFloat(style.letterSpacing) || 0;
  const face = (weight: number, size: string | number, letterSpacingPx: number): FontSpec => {
    const written =
      typeof size === 'number' ? `${size}px` : style.getPropertyValue(`--mivren-font-size-${size}`);
    return { font: `${weight} ${written || '15px'} ${style.fontFamily}`, letterSpacingPx };
  };
  const heading1SpacingPx =
    Number.parseFloat(style.getPropertyValue('--mivren-letter-spacing-3xl')) || inheritedSpacingPx;
  return {
    body: face(400, 'transcript', inheritedSpacingPx),
    heading1: face(600, proseMeasures.heading1FontPx, heading1SpacingPx),
    heading2: face(600, proseMeasures.heading2FontPx, inheritedSpacingPx),
    heading3: face(600, 'transcript', inheritedSpacingPx),
    cell: face(400, 'base', 0),
    semiboldCell: face(600, 'base', 0),
    button: face(500, 'base', 0),
    small: face(400, 'xs', 0),
  };
}

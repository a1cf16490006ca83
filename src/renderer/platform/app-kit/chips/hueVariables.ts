import type { CSSProperties } from 'react';
import type { Hue } from '../../ui-kit/styling/tone.ts';

/** Puts an element, and what lies in it, in one of the theme's colours. */
export const hueVariables = (hue: Hue): CSSProperties =>
  ({
    '--tamb-hue-ground': `var(--mivren-bg-${hue}-secondary)`,
    '--tamb-hue-ink': `var(--mivren-text-${hue}-primary)`,
  }) as CSSProperties;

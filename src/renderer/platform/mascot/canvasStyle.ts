import type { CSSProperties } from 'react';
import { drawingScale } from './design/space.ts';

/** Makes the drawing larger than its mark's box, since bodies may jump out of that. */
export const canvasStyle: CSSProperties = { inset: `${Math.round(-5000 * (drawingScale - 1)) / 100}%` };

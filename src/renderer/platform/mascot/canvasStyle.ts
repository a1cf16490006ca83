import type { CSSProperties } from 'react';
import { drawingScale } from './design/space.ts';

/** Lays the drawing around its mark's box, where bodies may jump out of it. */
export const canvasStyle: CSSProperties = { inset: `${Math.round(-5000 * (drawingScale - 1)) / 100}%` };

import { clamp } from '../../../foundation/clamp.ts';

/** The info is what follows the opening fence. */
export const isDiagramFence = (info: string): boolean => /^\s*(?:mermaid|mmd)(?:\s|$)/i.test(info);

/** A taller diagram is scaled down; the preview shows it in full. */
export const MOST_DIAGRAM_HEIGHT_PX = 640;
/** Padding and border. */
const FRAME_PX = 18;

/** A guess, as only the layout can tell: most lines add a rank, a message or a row. */
export const estimateDiagramHeight = (lines: number): number =>
  FRAME_PX + clamp(96 + 26 * lines, 120, MOST_DIAGRAM_HEIGHT_PX * 0.75);

import type { CloudArea } from '../parts.ts';

/** Canvases of the Bots. */
export const canvasArea = (): CloudArea => ({});

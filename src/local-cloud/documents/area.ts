import type { CloudArea } from '../parts.ts';

/** Documents of the Bots. */
export const documentArea = (): CloudArea => ({});

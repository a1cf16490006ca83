import type { CloudArea } from '../parts.ts';

/** Coding runs in the cloud. */
export const cloudAgentArea = (): CloudArea => ({});

import type { CloudArea } from '../parts.ts';

/** Connectors and the plugins that bring them. */
export const mcpArea = (): CloudArea => ({});

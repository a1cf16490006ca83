import type { CloudArea } from '../parts.ts';

/** Where people sign in to connectors. */
export const mcpSignInArea = (): CloudArea => ({});

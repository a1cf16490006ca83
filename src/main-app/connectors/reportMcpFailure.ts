import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';

/** For failures that change no answer. */
export const reportMcpFailure = (leg: string, error: unknown): void =>
  reportDesktopEdgeFailure('mcp', leg, error);

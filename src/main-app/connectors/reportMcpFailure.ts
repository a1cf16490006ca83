import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';

/** For failures that don't change what the caller gets. */
export const reportMcpFailure = (leg: string, error: unknown): void =>
  reportDesktopEdgeFailure('mcp', leg, error);

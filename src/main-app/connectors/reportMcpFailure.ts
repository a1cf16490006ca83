import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import { AccountChangedFailure } from '../accounts/backend/accountClients.ts';

/** For failures that change no answer. That an account has left under its own work is none. */
export function reportMcpFailure(leg: string, error: unknown): void {
  if (!(error instanceof AccountChangedFailure)) reportDesktopEdgeFailure('mcp', leg, error);
}

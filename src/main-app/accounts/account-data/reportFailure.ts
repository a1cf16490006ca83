import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { AccountChangedFailure } from '../backend/accountClients.ts';

/** For a reading that goes on without an answer, or fails. That another account came in between is no fault. */
export function reportReadingFailure(leg: string, error: unknown): void {
  if (!(error instanceof AccountChangedFailure)) reportDesktopEdgeFailure('mivren-profile', leg, error);
}

import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';

/** For a reading that goes on without an answer, or fails. */
export const reportReadingFailure = (leg: string, error: unknown): void =>
  reportDesktopEdgeFailure('mivren-profile', leg, error);

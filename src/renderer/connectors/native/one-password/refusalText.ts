import { ClientError } from '../../../../foundation/resources/clientFailure.ts';

/** The service's own words for the user, if the error was a refusal. */
export const refusalTextOf = (error: unknown): string | null =>
  (error instanceof ClientError && error.failure.display?.detail) || null;

import { ClientError } from '../../../../foundation/resources/clientFailure.ts';

/** What the service itself says to the user, if it was a refusal. */
export const refusalTextOf = (error: unknown): string | null =>
  (error instanceof ClientError && error.failure.display?.detail) || null;

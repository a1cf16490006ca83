import { SHARING_DISABLED } from '../../../contracts/host/botAccess.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import type { ShareRunFailureReason } from './vocabulary.ts';

export interface ShareRefusal {
  mode: 'copy' | 'in-place';
  kind: 'no_team' | 'unsupported' | 'ineligible' | 'failed' | 'unknown';
}

/** The Bot could be neither copied nor moved to the team. */
export class ShareRefusalError extends Error {
  override name = 'ShareRefusalError';
  readonly refusal: ShareRefusal;

  constructor(refusal: ShareRefusal) {
    super(`Sharing (${refusal.mode}) was refused: ${refusal.kind}`);
    this.refusal = refusal;
  }
}

export class SharingDisabledError extends Error {
  override name = 'SharingDisabledError';
}

/** Some calls answer that sharing is disabled, others fail with a code of that name. */
export const isSharingDisabled = (error: unknown): boolean =>
  error instanceof SharingDisabledError ||
  (error instanceof ClientError && error.failure.code === SHARING_DISABLED);

/** Its message is the backend's, worded for the user. */
export class AccessRefusedError extends Error {
  override name = 'AccessRefusedError';
}

export class ShareRunFailure extends Error {
  override name = 'ShareRunFailure';
  readonly result: ShareRunFailureReason;

  constructor(result: ShareRunFailureReason) {
    super(`The change of access failed: ${result}`);
    this.result = result;
  }
}

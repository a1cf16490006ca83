import { Code, ConnectError } from '@connectrpc/connect';
import { backendHeaders, type SharingHint } from '../../../contracts/host/backendWire.ts';
import { SHARING_DISABLED, type SharingRefusal } from '../../../contracts/host/botAccess.ts';
import { EdgeCallFailure } from '../../../foundation/edge/edgeCallFailure.ts';
import { ErrorDetails_Error, ErrorDetailsSchema } from '../../../proto/duzaziru/v1/shared_pb.js';
import { isConnectError } from '../../accounts/backend/connectErrors.ts';

const DISABLED_MESSAGE = 'Sharing Bots is turned off for your team.';

export const hasSharingHint = (error: unknown, hint: SharingHint): boolean =>
  error instanceof ConnectError && error.metadata.get(backendHeaders.sharingHint) === hint;

/** The backend's no, where it is one that the user can be told. Any other failure is thrown. */
export function refusalOrThrow(error: unknown): SharingRefusal {
  if (!isConnectError(error, Code.FailedPrecondition)) throw error;
  if (hasSharingHint(error, 'sharing-disabled'))
    return { kind: 'refused', message: DISABLED_MESSAGE, reason: 'sharing-disabled' };
  const message = error
    .findDetails(ErrorDetailsSchema)
    .find((entry) => entry.error === ErrorDetails_Error.CUSTOM_MESSAGE && !entry.details?.isRetryable)
    ?.details?.detail.trim();
  if (!message) throw error;
  return { kind: 'refused', message };
}

/** For calls whose answer has no room for a refusal. The page may have learnt long ago that sharing is allowed. */
export const withSharingRefusal = <Answer>(call: Promise<Answer>): Promise<Answer> =>
  call.catch((error: unknown) => {
    if (!hasSharingHint(error, 'sharing-disabled')) throw error;
    throw new EdgeCallFailure({ code: SHARING_DISABLED, detail: DISABLED_MESSAGE });
  });

import { edgeCodes } from '../../../foundation/edge/edgeCallFailure.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { captureError } from '../../platform/errorReports.ts';
import { boxAccessOf } from '../box/boxAccess.ts';
import { isRefusedFailure } from '../reads/failureKinds.ts';
import { failureCodes } from '../transport/failureCodes.ts';

/** The box sleeps, or the app leaves it alone by itself: nobody has refused the write. */
const isLeftAlone = ({ failure }: ClientError): boolean =>
  ['asleep', 'paused'].includes(boxAccessOf(failure).kind);

/** The write didn't get through. The code alone doesn't tell: the box's unnamed refusals carry it too. */
export function isTransportFailure(error: unknown): boolean {
  if (!(error instanceof ClientError)) return false;
  const { failure } = error;
  return (
    failure.code === edgeCodes.transport ||
    isLeftAlone(error) ||
    (failure.transportKind !== undefined && !isRefusedFailure(failure))
  );
}

/**
 * Whether a call to the host failed because the backend couldn't be reached. The host names no kind of
 * transport failure.
 */
export const isBackendUnreached = (error: unknown): error is ClientError =>
  error instanceof ClientError && error.failure.code === failureCodes.transport;

/** The backend has no such write, so the box's has to do. */
export const isNotOffered = (error: unknown): boolean =>
  error instanceof ClientError && error.failure.code === failureCodes.unavailable;

export const isManageRefusal = (error: unknown): boolean =>
  error instanceof ClientError && error.failure.code === failureCodes.manageRefused;

/** For a failure that no screen waits for. A fault stays a fault. */
export function reportWriteFailure(error: unknown): void {
  if (!(error instanceof ClientError)) throw error;
  if (!isLeftAlone(error)) captureError(error, { area: 'roster', level: 'warning' });
}

/** A refusal is worded for people; the message of any other failure is for logs. */
export function reasonOf(error: unknown): { description?: string } {
  if (!(error instanceof ClientError) || isTransportFailure(error)) return {};
  const { code, transportKind } = error.failure;
  const isWorded = code !== failureCodes.transport && transportKind === undefined && error.message !== code;
  return isWorded ? { description: error.message } : {};
}

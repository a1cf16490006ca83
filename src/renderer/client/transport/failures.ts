import {
  ClientError,
  type ClientFailure,
  type TransportKind,
} from '../../../foundation/resources/clientFailure.ts';
import { failureCodes } from './failureCodes.ts';

/** Refused by the other side, for good. */
export const hostRefusal = (
  code: string,
  message?: string,
  fields: Partial<ClientFailure> = {},
): ClientError => new ClientError({ code, boundary: 'host', retry: null, ...fields }, message);

/** Refused by the page itself. */
export const clientRefusal = (code: string, message: string): ClientError =>
  new ClientError({ code, boundary: 'client', retry: null }, message);

export const transportFailure = (
  method: string,
  message: string,
  transportKind?: TransportKind,
): ClientError =>
  new ClientError(
    {
      code: failureCodes.transport,
      boundary: transportKind === 'pre_port_settle' ? 'client' : 'host',
      retry: { owner: 'client', command: method },
      ...(transportKind && { transportKind }),
    },
    message,
  );

export const cancellationFailure = (): ClientError =>
  clientRefusal(failureCodes.cancelled, 'The call was cancelled.');

export const malformedReplyFailure = (message: string): ClientError =>
  hostRefusal(failureCodes.malformedReply, message);

/** The call never left the page: it was made before there was a port, or while the account changed. */
export const wasNeverSent = (error: unknown): boolean =>
  error instanceof ClientError && error.failure.transportKind === 'pre_port_settle';

/** No connection came about, so nothing can have arrived. */
export const isUnconnected = ({ failure }: ClientError): boolean =>
  failure.transportKind === 'refused' || failure.transportKind === 'dns';

const UNANSWERED: readonly string[] = [
  failureCodes.transport,
  failureCodes.malformedReply,
  failureCodes.cancelled,
];

/** The other side has given no answer that can be read, so it may have done what it was asked, or not. */
export const isUnanswered = ({ failure }: ClientError): boolean => UNANSWERED.includes(failure.code);

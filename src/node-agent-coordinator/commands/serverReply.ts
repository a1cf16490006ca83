import { isOneOf } from '../../foundation/validate/records.ts';
import { parseFailureMetadata } from '../../contracts/coordinator/failureMetadata.ts';
import type { ServerReadReply } from '../../contracts/coordinator/serverReadReply.ts';
import { TRANSPORT_KINDS } from '../../contracts/coordinator/sourceFailure.ts';
import { TambGatewayCommandError, TambGatewayUnreachableError } from '../gateway/failures.ts';

/** Returns the value of the backend's answer, or throws the failure that it stands for. */
export function unwrapServerReply(method: string, reply: ServerReadReply): unknown {
  switch (reply.status) {
    case 'ok':
      return reply.value;
    case 'refused': {
      const { message, failureCode, retryAfterMs } = reply;
      throw new TambGatewayCommandError(message, { failureCode: failureCode ?? undefined, retryAfterMs });
    }
    case 'unavailable': {
      const { kind, message, failureMetadata } = reply;
      throw new TambGatewayUnreachableError(
        isOneOf(TRANSPORT_KINDS, kind) ? kind : 'network',
        `server ${method} unreachable (${kind}): ${message}`,
        { failureMetadata: parseFailureMetadata(failureMetadata) },
      );
    }
    case 'unimplemented':
      throw new TambGatewayCommandError(`The server does not support ${method}`);
  }
}

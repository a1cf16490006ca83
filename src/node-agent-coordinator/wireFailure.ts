import { errorMessage } from '../foundation/errors/errorText.ts';
import { SOURCE_FAILURE_CODES, type SourceFailure } from '../contracts/coordinator/sourceFailure.ts';
import {
  GatewayMalformedReplyError,
  TambGatewayCommandError,
  TambGatewayUnreachableError,
} from './gateway/failures.ts';
import { HostRefusedError } from './hostRefusedError.ts';

/** The failure record of a reply. */
export function toWireFailure(error: unknown): SourceFailure {
  const message = errorMessage(error);
  if (error instanceof HostRefusedError) return error.failure;
  if (error instanceof Error && error.name === 'AbortError')
    return { code: SOURCE_FAILURE_CODES.cancelled, message };
  if (error instanceof GatewayMalformedReplyError)
    return { code: SOURCE_FAILURE_CODES.malformedReply, message };
  if (error instanceof TambGatewayCommandError) {
    const { failureCode, httpStatus, skillPublishRefusalKind, mcpConfigFailure, retryAfterMs } = error;
    return {
      code: SOURCE_FAILURE_CODES.gatewayCommand,
      message,
      ...(failureCode !== undefined && { failureCode }),
      ...(httpStatus !== undefined && { httpStatus }),
      ...(skillPublishRefusalKind !== undefined && { skillPublishRefusalKind }),
      ...(mcpConfigFailure && { mcpConfigFailure }),
      ...(retryAfterMs !== undefined && { retryAfterMs }),
    };
  }
  if (error instanceof TambGatewayUnreachableError) {
    const { kind: transportKind, failureCode, failureMetadata } = error;
    return {
      code: SOURCE_FAILURE_CODES.gatewayUnreachable,
      message,
      transportKind,
      ...(failureCode !== undefined && { failureCode }),
      ...(failureMetadata && { failureMetadata }),
    };
  }
  return { code: SOURCE_FAILURE_CODES.internal, message };
}

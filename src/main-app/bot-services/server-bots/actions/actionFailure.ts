import { Code } from '@connectrpc/connect';
import { TambDomainError } from '../../../../foundation/errors/domainError.ts';
import type { RpcValidator } from '../../../../foundation/validate/rpcValidator.ts';
import { SERVER_REFUSED, type ServerReadReply } from '../../../../contracts/coordinator/serverReadReply.ts';
import {
  failureHintOf,
  getConnectRetryAfterMs,
  isConnectError,
} from '../../../accounts/backend/connectErrors.ts';
import { refusalOfBackend } from '../../../box/connection/backendRefusal.ts';
import { toSourceFailure } from '../../../box/connection/boxRefusal.ts';
import { connectErrorDetail } from '../../clients/connectErrorDetail.ts';

export type ServerAgentActionResult = ServerReadReply;
type FailedAction = Exclude<ServerAgentActionResult, { status: 'ok' }>;

/** An action that ended without success, and what its caller hears of it. */
export class ServerActionError extends TambDomainError {
  override name = 'ServerActionError';
  readonly reply: FailedAction;

  constructor(reply: FailedAction) {
    super('message' in reply ? reply.message : 'The server doesn’t support this action.');
    this.reply = reply;
  }
}

export const refusedAction = (message: string, failureCode: string | null = null): ServerActionError =>
  new ServerActionError({ status: 'refused', message, failureCode });

export function checkedArgs<Args>(method: string, validator: RpcValidator<Args>, args: unknown): Args {
  const checked = validator.check(args, []);
  if (checked.ok) return checked.value;
  const { path, expected, received } = checked;
  throw refusedAction(`${method}: ${['arguments', ...path].join('.')} must be ${expected}, got ${received}`);
}

export const FINAL_REFUSALS = [
  Code.InvalidArgument,
  Code.NotFound,
  Code.PermissionDenied,
  Code.FailedPrecondition,
  Code.OutOfRange,
] as const;
/** After these, the action may succeed later, or an earlier attempt has. */
const OPEN_REFUSALS = [Code.ResourceExhausted, Code.AlreadyExists] as const;

export function toActionFailure(error: unknown): FailedAction {
  if (error instanceof ServerActionError) return error.reply;
  if (isConnectError(error, Code.Unimplemented)) return { status: 'unimplemented', scope: 'server' };
  // If the user may not reach the backend's Bots at all, that isn't the fault of the action, and they hear the reason
  // instead.
  if (isConnectError(error, ...FINAL_REFUSALS, ...OPEN_REFUSALS) && !failureHintOf(error)) {
    const retryAfterMs = getConnectRetryAfterMs(error);
    return {
      status: 'refused',
      message: connectErrorDetail(error) ?? error.rawMessage,
      failureCode: isConnectError(error, ...FINAL_REFUSALS) ? SERVER_REFUSED : null,
      ...(retryAfterMs !== undefined && { retryAfterMs }),
    };
  }
  const { message, transportKind = 'network', failureMetadata } = toSourceFailure(refusalOfBackend(error));
  return { status: 'unavailable', kind: transportKind, message, ...(failureMetadata && { failureMetadata }) };
}

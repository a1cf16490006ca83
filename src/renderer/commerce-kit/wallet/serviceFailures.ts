import { Code, ConnectError } from '@connectrpc/connect';
import type { PrepaidRefusalCode } from '../../client/credits/prepaid.ts';
import { RefusalSchema } from '../../../proto/orvo_build_billing/plans_pb.js';
import { CommerceBusinessError } from '../businessError.ts';

/** The app gave no bearer token, so nothing was sent. The cause is the app's own reason. */
export class BearerRefusal extends Error {
  constructor(cause: unknown) {
    super('no bearer', { cause });
    this.name = 'BearerRefusal';
  }
}

const PAYMENT_METHOD_REQUIRED: PrepaidRefusalCode = 'PAYMENT_METHOD_REQUIRED';

/** The service's own "no": it has done nothing. After any other failure, nobody knows. */
const refusals = new Map<Code, { code: PrepaidRefusalCode; retriable: boolean }>([
  [Code.PermissionDenied, { code: 'PERMISSION_DENIED', retriable: false }],
  [Code.ResourceExhausted, { code: 'RATE_LIMITED', retriable: true }],
  [Code.FailedPrecondition, { code: 'FAILED_PRECONDITION', retriable: false }],
  [Code.InvalidArgument, { code: 'INVALID_ARGUMENT', retriable: false }],
  [Code.Unauthenticated, { code: 'UNAUTHENTICATED', retriable: true }],
  [Code.Unimplemented, { code: 'UNIMPLEMENTED', retriable: false }],
]);

/** What the kit makes of a failed call. */
function serviceFailure(error: unknown): unknown {
  if (!(error instanceof ConnectError)) return error;
  if (error.cause instanceof BearerRefusal) return error.cause.cause;
  const [stated] = error.findDetails(RefusalSchema);
  if (stated) {
    const { code, retriable, declineReason } = stated;
    return new CommerceBusinessError(code, error.rawMessage, {
      retriable,
      declineReason: declineReason || undefined,
    });
  }
  const refusal = refusals.get(error.code);
  if (!refusal) return new CommerceBusinessError('TRANSPORT_FAILURE', error.message, { retriable: true });
  const code =
    error.code === Code.FailedPrecondition && error.rawMessage.startsWith(PAYMENT_METHOD_REQUIRED)
      ? PAYMENT_METHOD_REQUIRED
      : refusal.code;
  return new CommerceBusinessError(code, error.rawMessage, { retriable: refusal.retriable });
}

/** The answer of a call, or its failure in the kit's own words. */
export async function asked<T>(call: Promise<T>): Promise<T> {
  try {
    return await call;
  } catch (error) {
    throw serviceFailure(error);
  }
}

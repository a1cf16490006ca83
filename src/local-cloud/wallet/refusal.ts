import { Code, ConnectError } from '@connectrpc/connect';
import { RefusalSchema } from '../../proto/orvo_build_billing/plans_pb.js';

/** The partner's "no" to a purchase: it has done nothing. */
export const refusal = (
  code: string,
  message: string,
  { retriable = false, declineReason = '' }: { retriable?: boolean; declineReason?: string } = {},
): ConnectError =>
  new ConnectError(`${code}: ${message}`, Code.FailedPrecondition, undefined, [
    { desc: RefusalSchema, value: { code, retriable, declineReason } },
  ]);

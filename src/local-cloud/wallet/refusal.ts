import { Code, ConnectError } from '@connectrpc/connect';
import { RefusalSchema } from '../../proto/orvo_build_billing/plans_pb.js';

/** The partner's refusal of a purchase, which then has no effect. */
export const refusal = (
  code: string,
  message: string,
  { retriable = false, declineReason = '' }: { retriable?: boolean; declineReason?: string } = {},
): ConnectError =>
  new ConnectError(`${code}: ${message}`, Code.FailedPrecondition, undefined, [
    { desc: RefusalSchema, value: { code, retriable, declineReason } },
  ]);

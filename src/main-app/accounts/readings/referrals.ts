import { timestampMs } from '@bufbuild/protobuf/wkt';
import {
  BonfireInviteOutcome as Outcome,
  type SendBonfireInviteResponse,
} from '../../../proto/duzaziru/v1/usage_billing_pb.js';
import type { ResultOf } from '../../../contracts/host/mainEdge.ts';
import type { BackendAccess } from '../backend/backendAccess.ts';
import { dashboardClient, readingLimits } from './dashboard.ts';

type ReferralOutcome = ResultOf<'sendMivrenBonfireInvite'>;

/** The key makes sure that a repeated call invites nobody twice. */
export const sendReferralInvite = async (
  access: BackendAccess,
  invite: { email: string; idempotencyKey: string },
): Promise<ReferralOutcome> =>
  bonfireInviteOutcome(await dashboardClient(access).sendBonfireInvite(invite, readingLimits));

export function bonfireInviteOutcome({ outcome, retryAfter }: SendBonfireInviteResponse): ReferralOutcome {
  switch (outcome) {
    case Outcome.SENT:
      return { kind: 'sent' };
    case Outcome.RATE_LIMITED:
      return { kind: 'rate-limited', retryAfterMs: retryAfter ? timestampMs(retryAfter) : null };
    case Outcome.NOT_ELIGIBLE:
      return { kind: 'not-eligible' };
    case Outcome.INVALID_EMAIL:
      return { kind: 'invalid-email' };
    case Outcome.SELF_INVITE:
      return { kind: 'self-invite' };
    case Outcome.UNCONFIRMED:
      return { kind: 'unconfirmed' };
    default:
      return { kind: 'unavailable' };
  }
}

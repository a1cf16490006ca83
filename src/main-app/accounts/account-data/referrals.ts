import { timestampMs } from '@bufbuild/protobuf/wkt';
import type { Clock } from '../../../foundation/clock.ts';
import { MINUTE_MS } from '../../../foundation/timing/durations.ts';
import {
  BonfireInviteOutcome as Outcome,
  type SendBonfireInviteResponse,
} from '../../../proto/duzaziru/v1/usage_billing_pb.js';
import type { ResultOf } from '../../../contracts/host/mainEdge.ts';
import type { ReferralStatus } from '../../../contracts/host/usage.ts';
import type { BackendAccess } from '../backend/backendAccess.ts';
import { dashboardClient, shortTimeout } from './dashboard.ts';

type ReferralOutcome = ResultOf<'sendMivrenBonfireInvite'>;

const STATUS_FRESH_MS = 5 * MINUTE_MS;

/** Every window asks at its start, so an answer serves them all for a while. */
export function createReferralReader({ clock }: { clock: Clock }) {
  let last: { slot: string; readAtMs: number; status: ReferralStatus } | null = null;
  return {
    async status(access: BackendAccess, slot: string, { refresh }: { refresh: boolean }) {
      const readAtMs = clock.monotonicNow();
      if (!refresh && last?.slot === slot && readAtMs - last.readAtMs < STATUS_FRESH_MS) return last.status;
      const { eligible, inviteUrl, inviteCode, pendingRewardCount, availableResetCount } =
        await dashboardClient(access).getBonfireStatus({}, shortTimeout);
      const status = { eligible, inviteUrl, inviteCode, pendingRewardCount, availableResetCount };
      last = { slot, readAtMs, status };
      return status;
    },
    /** The link is the same however often it is asked for. */
    async createInvite(access: BackendAccess): Promise<{ url: string }> {
      last = null;
      const { url } = await dashboardClient(access).createBonfireInvite({}, shortTimeout);
      return { url };
    },
  };
}

/** The key makes sure that a repeated call invites nobody twice. */
export const sendReferralInvite = async (
  access: BackendAccess,
  invite: { email: string; idempotencyKey: string },
): Promise<ReferralOutcome> =>
  bonfireInviteOutcome(await dashboardClient(access).sendBonfireInvite(invite, shortTimeout));

function bonfireInviteOutcome({ outcome, retryAfter }: SendBonfireInviteResponse): ReferralOutcome {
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

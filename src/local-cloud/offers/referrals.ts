import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import type { Clock } from '../../foundation/clock.ts';
import { DAY_MS, HOUR_MS } from '../../foundation/timing/durations.ts';
import { isEmailAddress } from '../../foundation/validate/emailAddress.ts';
import {
  BonfireInviteOutcome as Outcome,
  UsageBillingMethods,
} from '../../proto/duzaziru/v1/usage_billing_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { usageOf } from '../usage/usageRecord.ts';
import type { CloudAccount } from '../world/accounts.ts';

const INVITES_A_DAY = 5;

interface Referrals {
  hasLink: boolean;
  /** Invites by their keys, so that one that is sent again goes out only once. */
  sent: Record<string, { email: string; atMs: number }>;
}

const referralsOf = (account: CloudAccount) =>
  account.keep<Referrals>('referrals', () => ({ hasLink: false, sent: {} }));

/** What becomes of an invite, by the part of its address before the "@". */
const TROUBLE: Record<string, Outcome> = {
  stranger: Outcome.NOT_ELIGIBLE,
  unsure: Outcome.UNCONFIRMED,
  away: Outcome.UNSPECIFIED,
};

export function referralMethods({ clock, websiteUrl }: { clock: Clock; websiteUrl: () => string }) {
  const codeOf = ({ identity }: CloudAccount) => `friend-${identity.userId}`;
  const urlOf = (account: CloudAccount) => `${websiteUrl()}/invited/${codeOf(account)}`;
  const tooMany = (untilMs: number) => ({
    outcome: Outcome.RATE_LIMITED,
    retryAfter: timestampFromMs(untilMs),
  });

  return backendMethods('DashboardService', UsageBillingMethods, {
    getBonfireStatus(_, context) {
      const account = callerOf(context);
      const { hasLink } = referralsOf(account);
      return {
        eligible: true,
        inviteUrl: hasLink ? urlOf(account) : '',
        inviteCode: hasLink ? codeOf(account) : '',
        availableResetCount: usageOf(account, clock.now()).resetExpiriesMs.length,
      };
    },
    createBonfireInvite(_, context) {
      const account = callerOf(context);
      referralsOf(account).hasLink = true;
      return { url: urlOf(account) };
    },
    sendBonfireInvite({ email, idempotencyKey }, context) {
      const account = callerOf(context);
      const { sent } = referralsOf(account);
      const nowMs = clock.now();
      const name = email.split('@')[0] ?? '';
      if (!isEmailAddress(email)) return { outcome: Outcome.INVALID_EMAIL };
      if (email.toLowerCase() === account.identity.email.toLowerCase())
        return { outcome: Outcome.SELF_INVITE };
      if (sent[idempotencyKey]) return { outcome: Outcome.SENT };
      if (name === 'hasty') return tooMany(nowMs + 30_000);
      if (name in TROUBLE) return { outcome: TROUBLE[name] };
      const ofToday = Object.values(sent).filter(({ atMs }) => atMs > nowMs - DAY_MS);
      if (ofToday.length >= INVITES_A_DAY || name === 'many') return tooMany(nowMs + 20 * HOUR_MS);
      sent[idempotencyKey] = { email, atMs: nowMs };
      return { outcome: Outcome.SENT };
    },
  });
}

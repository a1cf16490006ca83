import type { SpendLimit } from '../../foundation/model/accounts/spendLimit.ts';
import type { DashboardAction, UsageAction } from '../../foundation/model/accounts/usageAction.ts';
import { flag, number, text } from '../../foundation/validate/namedValidators.ts';
import { payloadMatching } from '../../foundation/validate/payload.ts';
import { type Checked, rpcNullable, rpcObject, rpcOptional } from '../../foundation/validate/rpcValidator.ts';

const onDemandUse = rpcObject({ usedCents: number, limitCents: number });

/** Pages also keep it across starts, so they check what they get. */
export const weeklyUsage = rpcObject({
  /** May be above 100. */
  percentUsed: payloadMatching(
    'percentage',
    (value): value is number => Number.isFinite(value) && Number(value) >= 0,
  ),
  nextResetMs: rpcNullable(number),
  hasNonZeroIncludedLimit: flag,
  isTeamSeat: rpcOptional(flag),
  /** Null also when on-demand use has no limit. */
  onDemand: rpcNullable(onDemandUse),
  orvoPlanLabel: rpcOptional(text),
  unifiedPlanName: rpcOptional(text),
  readForTeamId: rpcOptional(rpcNullable(number)),
});

/** What the pages show as the user's own use of the week. */
export type WeeklyUsage = Checked<typeof weeklyUsage>;

export interface EnterpriseSpendLimit {
  periodStartMs: number;
  periodEndMs: number;
  spentCents: number;
  limitCents: number | null;
  onDemandOnly: boolean;
}

export interface DailySpend {
  dayMs: number;
  spendCents: number;
}

export interface EnterpriseUsage {
  periodStartMs: number;
  periodEndMs: number;
  currentOrvoBotDailySpend: DailySpend[];
  currentTotalDailySpend: DailySpend[];
  /** Null when the last cycle couldn't be read. */
  previousTotalDailySpend: DailySpend[] | null;
  spendingLimitCents: number | null;
  isRequestBasedPricing: boolean;
}

export interface UsageBreakdown {
  unit: string;
  periodStartMs: number;
  periodEndMs: number;
  bots: null;
  days: { dayMs: number; byFlow: Record<string, number>; byBotId: Record<string, number> }[];
}

/** A button that the backend asks the pages to show. */
export interface AccountCta {
  label: string;
  disabled: boolean;
  kind: string | null;
  supportingText: string | null;
  action:
    | { kind: 'open-url'; url: string }
    | {
        kind: 'dashboard-action';
        action: DashboardAction;
        args: Record<string, string>;
        successMessage: string | null;
      };
}

export type DashboardActionAnswer =
  { ok: true; message?: string } | { ok: false; message: string; openUrl?: string };

/** All that the usage pane shows of an account. What the backend doesn't tell is null or absent. */
export interface AccountUsageSummary extends BankedResets, UsagePlan {
  isEnterprise: boolean;
  /** The team whose use is shown in place of the account's own. */
  enterpriseTeamId: number | null;
  tambUsagePercent: number | null;
  tambUsageResetTimestampMs: number | null;
  hasAvailableUsage: boolean;
  hasNonZeroIncludedLimit: boolean;
  onDemand: OnDemandSpend | null;
  onDemandSettings: { enabled: boolean; limitCents: number | null } | null;
  /** Null where it isn't the user's to set. */
  spendLimit: SpendLimit | null;
}

/** What the account pays for, and what it could. */
export interface UsagePlan {
  orvoPlanLabel?: string;
  includedUsageSuperOrvoPlan?: string;
  mivrenPlanName?: string;
  unifiedPlanName?: string;
  isUnified: boolean;
  billingBrand?: string;
  unifiedPlanMigration?: { url: string };
  unifyPendingMerge?: { state: string };
  unifiedBillingUrl?: string;
  upgradeCtas: AccountCta[];
  unifiedUpsellActions?: UsageAction[];
}

export interface OnDemandSpend {
  usedCents: number;
  /** Null when nothing limits it. */
  limitCents: number | null;
  resetTimestampMs: number | null;
}

/** A banked reset starts the week's use anew. Absent where the account can't have any. */
export interface BankedResets {
  availableBankedResetCount?: number;
  currentPeriodStartMs?: number;
  /** When each of the saved resets expires, the next one first. */
  bankedResetExpiriesMs?: number[];
  bankedResetRedeemableAtMs?: number;
}

export type BankedResetRefusal =
  | { kind: 'already-applied' | 'unavailable' | 'failed' | 'signed-out' }
  | { kind: 'too-recent'; retryAfterMs: number };

/** The code of a refused spend limit: nobody has said yet how to pay for what goes beyond the plan. */
export const PAYMENT_METHOD_REQUIRED = 'usage/payment-method-required';

export type BankedResetAnswer = { ok: true } | { ok: false; refusal: BankedResetRefusal };

/** What the user has from inviting others. */
export interface ReferralStatus {
  eligible: boolean;
  inviteUrl: string;
  inviteCode: string;
  pendingRewardCount: number;
  availableResetCount: number;
}

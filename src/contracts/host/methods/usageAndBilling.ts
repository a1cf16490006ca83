import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import type { SpendLimit } from '../../../foundation/model/accounts/spendLimit.ts';
import { nonEmptyText, number, positiveInteger, text } from '../../../foundation/validate/namedValidators.ts';
import { payloadNamed } from '../../../foundation/validate/payload.ts';
import { rpcNullable, rpcRecord } from '../../../foundation/validate/rpcValidator.ts';
import { rpcVariants } from '../../../foundation/validate/rpcVariants.ts';
import {
  type AutoTopUpRule,
  autoTopUpRule,
  type CommerceBearer,
  type HardLimit,
  hardLimit,
  type PrepaidRefusal,
  type PrepaidSettings,
  wallet,
} from '../prepaid.ts';
import type {
  AccountCta,
  AccountUsageSummary,
  BankedResetAnswer,
  DashboardActionAnswer,
  EnterpriseSpendLimit,
  EnterpriseUsage,
  UsageBreakdown,
  WeeklyUsage,
} from '../usage.ts';

/** What on-demand use may cost in a month. */
const spendLimitUpdate = payloadNamed(
  'spend limit update',
  rpcVariants('kind', { none: {}, unlimited: {}, limited: { dollars: positiveInteger } }),
);

/** The call is refused when another account is signed in than the page thinks. */
const prepaidTarget = { wallet, expectedAccountScope: nonEmptyText };

export const usageAndBillingMethods = {
  /** Null where the use counts against a pool that isn't the user's own. */
  getMivrenWeeklyUsage: rpcMethod<WeeklyUsage | null>().noArgs,
  getMivrenUsageSummary: rpcMethod<AccountUsageSummary | null>().noArgs,
  getMivrenUsageBreakdown: rpcMethod<UsageBreakdown>().args({ enterpriseTeamId: rpcNullable(number) }),
  getMivrenEnterpriseUsage: rpcMethod<EnterpriseUsage>().args({ teamId: number }),
  getMivrenEnterpriseSpendLimit: rpcMethod<EnterpriseSpendLimit>().args({ teamId: number }),
  /** Answers with the limit that holds from now on. */
  setMivrenSpendLimit: rpcMethod<SpendLimit>().args(spendLimitUpdate),
  redeemMivrenBankedReset: rpcMethod<BankedResetAnswer>().args({ expectedCurrentPeriodStartMs: number }),
  getMivrenUnifyCta: rpcMethod<AccountCta | null>().noArgs,
  invokeMivrenDashboardAction: rpcMethod<DashboardActionAnswer>().args({
    action: text,
    args: rpcRecord(text),
  }),

  // Credits
  getMivrenPrepaidSettings: rpcMethod<PrepaidSettings | null>().args(prepaidTarget),
  /** Answers with the limit that holds from now on. */
  setMivrenPrepaidHardLimit: rpcMethod<{ kind: 'ok'; hardLimit: HardLimit } | PrepaidRefusal>().args({
    ...prepaidTarget,
    fields: hardLimit,
  }),
  setMivrenPrepaidAutoTopUp: rpcMethod<{ kind: 'ok'; rule: AutoTopUpRule } | PrepaidRefusal>().args({
    ...prepaidTarget,
    rule: autoTopUpRule,
  }),
  mintQuavCommerceBearer: rpcMethod<CommerceBearer>().noArgs,
};

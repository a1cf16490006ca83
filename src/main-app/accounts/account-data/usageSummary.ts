import { Code } from '@connectrpc/connect';
import { spendLimitOf } from '../../../foundation/model/accounts/spendLimit.ts';
import type { GetTambUsageStatusResponse } from '../../../proto/duzaziru/v1/usage_billing_pb.js';
import type { TeamMembership } from '../../../contracts/host/teams.ts';
import type { AccountUsageSummary, UsagePlan } from '../../../contracts/host/usage.ts';
import type { BackendAccess } from '../backend/backendAccess.ts';
import { isConnectError } from '../backend/connectErrors.ts';
import { billingBrandOf } from './accessFlags.ts';
import { unifyCtaFromBackend, usageActionFromCta } from './accountActions.ts';
import { readBankedResets } from './bankedResets.ts';
import { dashboardClient, shortTimeout } from './dashboard.ts';
import { reportReadingFailure } from './reportFailure.ts';
import { designatedTeam, fetchTeamMemberships } from './teams.ts';
import { centsOf, onDemandSpendOf, planLabelsOf, timeMsOf } from './usageStatus.ts';

export interface UsageSummaryOptions {
  /** While this is off, the summary leaves out the resets that the user has saved up. */
  readBankedResetsSwitch?: () => Promise<boolean>;
  /** If false, no team is named as the one that pays. */
  includesEnterpriseUsage?: boolean;
}

export async function fetchUsageSummary(
  access: BackendAccess,
  { readBankedResetsSwitch = async () => true, includesEnterpriseUsage = true }: UsageSummaryOptions = {},
): Promise<AccountUsageSummary> {
  const dashboard = dashboardClient(access);
  const [status, period, teams, hardLimit, selectedTeamId, areResetsOn] = await Promise.all([
    dashboard.getTambUsageStatus({}, shortTimeout),
    dashboard.getCurrentPeriodUsage({}, shortTimeout).catch((error: unknown) => {
      if (isConnectError(error, Code.InvalidArgument)) return null;
      throw error;
    }),
    fetchTeamMemberships(access),
    dashboard.getHardLimit({ personalScope: true }, shortTimeout).catch((error: unknown) => {
      reportReadingFailure('hard-limit', error);
      return null;
    }),
    access.getTeamId(),
    readBankedResetsSwitch(),
  ]);
  const team = teams.find(({ id }) => id === selectedTeamId) ?? designatedTeam(teams);
  const { usagePercent, hasNonZeroIncludedLimit, onDemandSettings } = status;
  return {
    isEnterprise: teams.some(({ isEnterprise }) => isEnterprise),
    enterpriseTeamId: includesEnterpriseUsage && team?.isEnterprise ? team.id : null,
    tambUsagePercent: isMeasure(usagePercent) ? usagePercent : null,
    tambUsageResetTimestampMs: timeMsOf(status.nextResetTimestampUtc),
    hasAvailableUsage: status.hasAvailableUsage,
    hasNonZeroIncludedLimit,
    onDemand: onDemandSpendOf(status, period),
    onDemandSettings: onDemandSettings
      ? { enabled: onDemandSettings.enabled, limitCents: centsOf(onDemandSettings.limitCents) }
      : null,
    spendLimit: hasNonZeroIncludedLimit && hardLimit && !isPaidFor(team) ? spendLimitOf(hardLimit) : null,
    ...planOf(status),
    ...(areResetsOn && (await readBankedResets(dashboard, status))),
  };
}

const isMeasure = (percent: number | undefined): percent is number =>
  Number.isFinite(percent) && Number(percent) >= 0;

/** If the team pays, the limit is the team's. */
const isPaidFor = (team: TeamMembership | undefined): boolean => team?.hasBilling === true;

function planOf(status: GetTambUsageStatusResponse): UsagePlan {
  const { isUnified, mivrenPlanName, unifiedPlanMigration, unifyPendingMerge, unifiedBillingUrl } = status;
  const billingBrand = billingBrandOf(status.billingBrand);
  const { upgradeRecommendation, upgradeRecommendations } = status;
  const offers =
    upgradeRecommendations.length === 0 && upgradeRecommendation
      ? [upgradeRecommendation]
      : upgradeRecommendations;
  const upsells = status.unifiedUpsellButtons.flatMap((button) => usageActionFromCta(button) ?? []);
  return {
    ...planLabelsOf(status),
    ...(mivrenPlanName && { mivrenPlanName }),
    isUnified,
    ...(billingBrand && { billingBrand }),
    ...(unifyPendingMerge && { unifyPendingMerge: { state: unifyPendingMerge.state } }),
    ...(unifiedPlanMigration &&
      !unifyPendingMerge && { unifiedPlanMigration: { url: unifiedPlanMigration.url } }),
    ...(unifiedBillingUrl && { unifiedBillingUrl }),
    upgradeCtas: offers.flatMap((offer) => unifyCtaFromBackend(offer) ?? []),
    ...(isUnified && upsells.length > 0 && { unifiedUpsellActions: upsells }),
  };
}

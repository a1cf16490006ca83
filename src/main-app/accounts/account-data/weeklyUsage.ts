import { createContextValues } from '@connectrpc/connect';
import { isTeamId } from '../../../foundation/model/accounts/teamId.ts';
import type { WeeklyUsage } from '../../../contracts/host/usage.ts';
import type { BackendAccess } from '../backend/backendAccess.ts';
import { sentTeamIdKey } from '../backend/headerInterceptor.ts';
import { dashboardClient, shortTimeout } from './dashboard.ts';
import { reportReadingFailure } from './reportFailure.ts';
import { onDemandSpendOf, planLabelsOf, timeMsOf } from './usageStatus.ts';

/** Null for an account whose usage isn't measured separately. */
export async function fetchWeeklyUsage(access: BackendAccess): Promise<WeeklyUsage | null> {
  const dashboard = dashboardClient(access);
  const sent: { teamId?: number } = {};
  const contextValues = createContextValues().set(sentTeamIdKey, (teamId) => {
    sent.teamId = teamId;
  });
  try {
    const [status, period] = await Promise.all([
      dashboard.getTambUsageStatus({}, { ...shortTimeout, contextValues }),
      dashboard.getCurrentPeriodUsage({}, shortTimeout).catch(() => null),
    ]);
    const { usagePercent, usesPooledEnterpriseAllowance } = status;
    if (usesPooledEnterpriseAllowance || usagePercent === undefined || !Number.isFinite(usagePercent))
      return null;
    const onDemand = onDemandSpendOf(status, period);
    const { orvoPlanLabel, unifiedPlanName } = planLabelsOf(status);
    return {
      percentUsed: Math.max(0, usagePercent),
      nextResetMs: timeMsOf(status.nextResetTimestampUtc),
      hasNonZeroIncludedLimit: status.hasNonZeroIncludedLimit,
      isTeamSeat: status.isTeamSeat,
      // Pages take a limit for granted here.
      onDemand:
        onDemand && onDemand.limitCents !== null
          ? { usedCents: onDemand.usedCents, limitCents: onDemand.limitCents }
          : null,
      ...(orvoPlanLabel && { orvoPlanLabel }),
      ...(unifiedPlanName && { unifiedPlanName }),
      readForTeamId: isTeamId(sent.teamId) ? sent.teamId : null,
    };
  } catch (error) {
    reportReadingFailure('weekly-usage', error);
    throw error;
  }
}

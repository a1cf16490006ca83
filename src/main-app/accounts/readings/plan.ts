import { hardLimitOf, type SpendLimit, spendLimitOf } from '../../../foundation/model/accounts/spendLimit.ts';
import type { AccountCta } from '../../../contracts/host/usage.ts';
import type { BackendAccess } from '../backend/backendAccess.ts';
import { unifyCtaFromBackend } from './accountActions.ts';
import { dashboardClient, readingLimits } from './dashboard.ts';

/** Answers with the limit that holds from now on. */
export const setSpendLimit = async (access: BackendAccess, limit: SpendLimit): Promise<SpendLimit> =>
  spendLimitOf(
    await dashboardClient(access).setHardLimit({ personalScope: true, ...hardLimitOf(limit) }, readingLimits),
  );

/** The offer to pay for all products with one plan, if there is one. */
export async function fetchUnifyCta(access: BackendAccess): Promise<AccountCta | null> {
  const { callToAction } = await dashboardClient(access).getUnifyCallToAction({}, readingLimits);
  return callToAction ? unifyCtaFromBackend(callToAction) : null;
}

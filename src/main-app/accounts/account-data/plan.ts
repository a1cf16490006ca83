import { EdgeCallFailure } from '../../../foundation/edge/edgeCallFailure.ts';
import { errorMessage } from '../../../foundation/errors/errorText.ts';
import { hardLimitOf, type SpendLimit, spendLimitOf } from '../../../foundation/model/accounts/spendLimit.ts';
import { type AccountCta, PAYMENT_METHOD_REQUIRED } from '../../../contracts/host/usage.ts';
import type { BackendAccess } from '../backend/backendAccess.ts';
import { unifyCtaFromBackend } from './accountActions.ts';
import { dashboardClient, shortTimeout } from './dashboard.ts';
import { hasErrorFlag } from './errorFlags.ts';

/** Answers with the limit that holds from now on. */
export async function setSpendLimit(access: BackendAccess, limit: SpendLimit): Promise<SpendLimit> {
  const change = { personalScope: true, ...hardLimitOf(limit) };
  try {
    return spendLimitOf(await dashboardClient(access).setHardLimit(change, shortTimeout));
  } catch (error) {
    if (!hasErrorFlag(error, 'paymentMethodRequired')) throw error;
    throw new EdgeCallFailure({ code: PAYMENT_METHOD_REQUIRED, detail: errorMessage(error) });
  }
}

/** The offer to pay for all products with one plan, if there is one. */
export async function fetchUnifyCta(access: BackendAccess): Promise<AccountCta | null> {
  const { callToAction } = await dashboardClient(access).getUnifyCallToAction({}, shortTimeout);
  return callToAction ? unifyCtaFromBackend(callToAction) : null;
}

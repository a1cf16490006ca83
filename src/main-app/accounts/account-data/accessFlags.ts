import { BillingBrand } from '../../../proto/duzaziru/v1/usage_billing_pb.js';
import type { AccountAccess } from '../../../contracts/host/accountAccess.ts';
import type { BackendAccess } from '../backend/backendAccess.ts';
import { dashboardClient, shortTimeout } from './dashboard.ts';

export async function fetchAccessFlags(access: BackendAccess): Promise<AccountAccess> {
  const status = await dashboardClient(access).getTambAccessStatus({}, shortTimeout);
  const billingBrand = billingBrandOf(status.billingBrand);
  return {
    privacyDisclaimerRequired: status.privacyDisclaimerRequired,
    isUnified: status.isUnified,
    ...(billingBrand && { billingBrand }),
    ...(status.speechUiHidden && { speechUiHidden: true }),
    ...(status.orvoConnectorsOnly && { orvoConnectorsOnly: true }),
  };
}

const brands = new Map([
  [BillingBrand.MIVREN, 'mivren'],
  [BillingBrand.ORVO, 'orvo'],
]);

/** The company that sends the bill, if the app knows it. */
export const billingBrandOf = (brand: BillingBrand): string | undefined => brands.get(brand);

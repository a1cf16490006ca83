import type { AccountCta } from '../../../../contracts/host/usage.ts';
import { BILLING_DASHBOARD_URL } from '../../../../foundation/model/accounts/usageAction.ts';
import type { UsageFacts } from './facts.ts';

export interface BillingLink {
  purpose: 'billing' | 'on-demand';
  url: string;
}

/** Where the account's bills are looked after. Null for one whose bills come from elsewhere. */
export function billingLinkOf(
  { isUnified, unifiedBillingUrl, billingBrand }: UsageFacts['summary'],
  { managesOnDemand, dashboardUrl }: { managesOnDemand: boolean; dashboardUrl: string },
): BillingLink | null {
  if (unifiedBillingUrl) return { purpose: 'billing', url: unifiedBillingUrl };
  if (isUnified) return { purpose: 'billing', url: BILLING_DASHBOARD_URL };
  if (managesOnDemand) return { purpose: 'on-demand', url: dashboardUrl };
  return billingBrand === 'orvo' ? null : { purpose: 'billing', url: BILLING_DASHBOARD_URL };
}

export function isSameAddress(one: string, other: string): boolean {
  const plain = (address: string) => {
    const url = URL.parse(address);
    return url ? `${url.origin}${url.pathname.replace(/\/$/, '')}${url.search}` : address;
  };
  return plain(one) === plain(other);
}

export const leadsToBilling = ({ action }: Pick<AccountCta, 'action'>, { url }: BillingLink): boolean =>
  action.kind === 'open-url' && isSameAddress(action.url, url);

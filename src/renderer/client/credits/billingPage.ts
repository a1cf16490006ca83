import { outsideAddresses } from '../../../foundation/model/addresses/outsideAddresses.ts';

/** Where cards, bills and credits are looked after on the web. */
export const billingPageOf = (
  summary: { unifiedBillingUrl?: string | null | undefined } | null | undefined,
): string => summary?.unifiedBillingUrl ?? `${outsideAddresses.website}/dashboard?tab=billing`;

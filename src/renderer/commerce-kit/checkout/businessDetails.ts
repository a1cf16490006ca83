import type { BillingInformation } from '../../client/credits/prepaid.ts';

/** What bills of a business have besides its address. */
export type BusinessDetails = Pick<BillingInformation, 'billingName' | 'taxId'>;

/** Undefined if no complete detail is left. */
export function normalizeBusinessDetails(details: BusinessDetails): BusinessDetails | undefined {
  const billingName = details.billingName?.trim();
  const type = details.taxId?.type.trim();
  const value = details.taxId?.value.trim();
  const whole = { ...(billingName && { billingName }), ...(type && value && { taxId: { type, value } }) };
  return Object.keys(whole).length > 0 ? whole : undefined;
}

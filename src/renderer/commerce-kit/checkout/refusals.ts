import { CommerceBusinessError } from '../businessError.ts';

/** After these, a checkout needs another cart. */
const CART_EXPIRY = ['CART_EXPIRED', 'CART_ALREADY_CONSUMED', 'CART_STALE'];
/** After these, it needs another session. */
export const SESSION_REFUSALS: readonly string[] = ['SESSION_EXPIRED', 'SESSION_INVALID', 'SESSION_CONSUMED'];
/** Whatever is tried, the answer stays the same. */
const FINAL = ['ALREADY_SUBSCRIBED', 'OFFER_REVIEW_REQUIRED', 'PERMISSION_DENIED', 'UNIMPLEMENTED'];
/** The buyer has to correct something first. */
const DETAILS = ['ADDRESS_REQUIRED', 'ADDRESS_INVALID', 'BILLING_COUNTRY_MISMATCH', 'TAX_ID_INVALID'];

export interface CheckoutFailure {
  code: string;
  /** English, and for logs. */
  message: string;
  retriable: boolean;
  /** What "try again" means. Nothing when that would be in vain. */
  recovery?: 're-mint-cart' | 'retry-payment';
  declineReason?: string;
}

export const isCartExpiry = (code: string): boolean => CART_EXPIRY.includes(code);
export const isDetailsRefusal = (error: unknown): boolean =>
  error instanceof CommerceBusinessError && DETAILS.includes(error.code);

/** The service has said no, and done nothing. After any other failure nobody knows. */
export const isRefusal = (error: unknown): error is CommerceBusinessError =>
  error instanceof CommerceBusinessError && error.code !== 'TRANSPORT_FAILURE';

export function failureOf(error: unknown, recovery: CheckoutFailure['recovery']): CheckoutFailure {
  const message = error instanceof Error ? error.message : String(error);
  if (!isRefusal(error))
    return { code: 'TRANSPORT_FAILURE', message, retriable: true, ...(recovery && { recovery }) };
  const { code, retriable, declineReason } = error;
  const again = isCartExpiry(code)
    ? 're-mint-cart'
    : retriable && !FINAL.includes(code)
      ? recovery
      : undefined;
  return {
    ...{ code, message, retriable },
    ...(again && { recovery: again }),
    ...(declineReason !== undefined && { declineReason }),
  };
}

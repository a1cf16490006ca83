import { CommerceBusinessError } from '../businessError.ts';

/** After these, a checkout needs another cart. */
const CART_EXPIRY = ['CART_EXPIRED', 'CART_ALREADY_CONSUMED', 'CART_STALE'];
/** After these, it needs another session. */
const SESSION = ['SESSION_EXPIRED', 'SESSION_INVALID', 'SESSION_CONSUMED'];
/** Whatever is tried, the answer stays the same. */
const FINAL = ['ALREADY_SUBSCRIBED', 'OFFER_REVIEW_REQUIRED', 'PERMISSION_DENIED', 'UNIMPLEMENTED'];
/** Said at the door, before the service has looked for an earlier request. */
const AT_THE_DOOR = ['PERMISSION_DENIED', 'UNAUTHENTICATED', 'RATE_LIMITED'];
const ADDRESS = ['ADDRESS_REQUIRED', 'ADDRESS_INVALID', 'BILLING_COUNTRY_MISMATCH'];
const TAX_ID = 'TAX_ID_INVALID';
export const EMAIL_REQUIRED = 'BILLING_EMAIL_REQUIRED';

export interface CheckoutFailure {
  code: string;
  /** English, and for logs. */
  message: string;
  retriable: boolean;
  /** What "try again" means. Undefined if that would be in vain. */
  recovery?: 're-mint-cart' | 'retry-payment';
  declineReason?: string;
}

type Coded = Pick<CheckoutFailure, 'code' | 'message'>;

export const refusal = (code: string, message: string, retriable = true) =>
  new CommerceBusinessError(code, message, { retriable });

export const isCartExpiry = (code: string): boolean => CART_EXPIRY.includes(code);
export const isSessionRefusal = (code: string): boolean => SESSION.includes(code);
/** Whether this failure ends an offer that was prepared. */
export const endsOffer = (code: string): boolean => [...CART_EXPIRY, ...SESSION, ...FINAL].includes(code);
export const isZellMoneyRefusal = (code: string): boolean => code.startsWith('ZELL_MONEY_');

const isAddressRefusal = ({ code }: Pick<Coded, 'code'>): boolean => ADDRESS.includes(code);

/** Why a tax id was refused, as far as the service says. Undefined for another refusal. */
export function taxIdRefusal({ code, message }: Coded): { reason?: string } | undefined {
  if (code !== TAX_ID) return undefined;
  const prefix = `${TAX_ID}:`;
  const reason = (message.startsWith(prefix) ? message.slice(prefix.length) : message).trim();
  return reason ? { reason } : {};
}

/** The buyer has to correct something first. */
export const isDetailsRefusal = (failure: Coded): boolean =>
  isAddressRefusal(failure) || taxIdRefusal(failure) !== undefined || failure.code === EMAIL_REQUIRED;

/** The service has said no, and done nothing. After any other failure nobody knows. */
export const isRefusal = (error: unknown): error is CommerceBusinessError =>
  error instanceof CommerceBusinessError && error.code !== 'TRANSPORT_FAILURE';

/** Whether an earlier request of the same key, whose answer was lost, has come to nothing either. */
export const rulesOutEarlierRequest = ({ code }: CommerceBusinessError): boolean =>
  !AT_THE_DOOR.includes(code);

export function failureOf(error: unknown, recovery: CheckoutFailure['recovery']): CheckoutFailure {
  const message = error instanceof Error ? error.message : String(error);
  if (!isRefusal(error))
    return { code: 'TRANSPORT_FAILURE', message, retriable: true, ...(recovery && { recovery }) };
  const { code, retriable, declineReason } = error;
  const again =
    isCartExpiry(code) || isSessionRefusal(code)
      ? 're-mint-cart'
      : retriable && !FINAL.includes(code)
        ? recovery
        : undefined;
  return {
    code,
    message,
    retriable,
    ...(again && { recovery: again }),
    ...(declineReason !== undefined && { declineReason }),
  };
}

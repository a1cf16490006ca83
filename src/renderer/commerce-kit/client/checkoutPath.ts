import type { BillingAddress, Money, SetupAction } from '../../client/credits/prepaid.ts';

export interface Cart {
  cartId: string;
  expiresAt: number;
  total: Money;
  taxBehavior?: string;
  taxInclusive?: boolean;
  /** "SCHEDULED" for later; otherwise at once. */
  changeSkuTiming?: string;
  catalogVersion?: string;
}

/** What a cart comes to for one address. */
export interface Totals {
  subtotal: Money;
  tax: Money;
  total: Money;
}

export interface PurchaseAnswer {
  status: 'PENDING' | 'SUCCEEDED' | 'FAILED';
  purchaseId: string;
  subscriptionId?: string;
  effectiveAt?: number;
  /** What the buyer has to do before the payment goes through. */
  action?: SetupAction;
}

/** How the address of a saved payment method is used. */
export const MethodAddressUse = {
  /** Where the buyer has entered none. */
  Fallback: 'MethodAddressUse.Fallback',
  /** The buyer has seen what the service asks for at this address. */
  Quoted: 'MethodAddressUse.Quoted',
} as const;

export type MethodAddress =
  | { use: typeof MethodAddressUse.Fallback; address: BillingAddress }
  | { use: typeof MethodAddressUse.Quoted; address: BillingAddress; totals: Totals };

/** An app store has taken the money, and gives its word for it. */
export interface StorePayment {
  kind: 'in-app-purchase';
  proof: string;
}

export type Payment = { kind: 'charge'; paymentMethodId: string } | StorePayment;

export type PaymentChoice =
  | {
      kind: 'charge';
      paymentMethodId: string;
      methodAddress?: MethodAddress;
      /** Just entered, and not saved yet. */
      isNew?: boolean;
    }
  | StorePayment;

export interface ChargeRequest {
  cartId: string;
  payment: Payment;
  idempotencyKey: string;
  billingAddress?: BillingAddress;
  billingEmail?: string;
  returnUrl?: string;
}

export interface ResumeRequest extends Pick<ChargeRequest, 'cartId' | 'payment' | 'idempotencyKey'> {
  purchaseId: string;
}

/** The three calls by which a checkout buys something. */
export interface CheckoutPath {
  mint(isFresh: boolean, signal: AbortSignal): Promise<Cart>;
  settle(request: ChargeRequest): Promise<PurchaseAnswer>;
  resume(request: ResumeRequest): Promise<PurchaseAnswer>;
}

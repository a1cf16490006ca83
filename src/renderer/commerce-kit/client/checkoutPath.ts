import type { BillingAddress, Money, SetupAction } from '../../client/payments/prepaid.ts';

export interface Cart {
  cartId: string;
  expiresAt: number;
  total: Money;
  /** "SCHEDULED", or at once. */
  changeSkuTiming?: string;
  catalogVersion?: string;
}

export interface PurchaseAnswer {
  status: 'PENDING' | 'SUCCEEDED' | 'FAILED';
  purchaseId: string;
  subscriptionId?: string;
  effectiveAt?: number;
  /** What the buyer has to do before the payment goes through. */
  action?: SetupAction;
}

export interface PaymentChoice {
  paymentMethodId: string;
  /** The card provider has given it, and it isn't saved yet. */
  isNew?: boolean;
}

export interface ChargeRequest {
  cartId: string;
  payment: PaymentChoice;
  idempotencyKey: string;
  billingAddress?: BillingAddress;
}

export interface ResumeRequest extends ChargeRequest {
  purchaseId: string;
}

/** The three calls by which a checkout buys something. */
export interface CheckoutPath {
  mint(isFresh: boolean, signal: AbortSignal): Promise<Cart>;
  settle(request: ChargeRequest): Promise<PurchaseAnswer>;
  resume(request: ResumeRequest): Promise<PurchaseAnswer>;
}

export interface Cart {
  cartId: string;
  expiresAt: number;
  total: unknown;
  /** "SCHEDULED", or at once. */
  changeSkuTiming?: string;
  catalogVersion?: string;
}

export interface PurchaseAnswer {
  status: 'PENDING' | 'SUCCEEDED' | 'FAILED';
  purchaseId: string;
  subscriptionId?: string;
  effectiveAt?: number;
}

export interface ChargeRequest {
  cartId: string;
  payment: unknown;
  idempotencyKey: string;
  billingAddress?: unknown;
  billingEmail?: string;
  returnUrl?: string;
}

export interface ResumeRequest {
  purchaseId: string;
  cartId: string;
  idempotencyKey: string;
  payment: unknown;
}

/** Whether tax is part of a price already. */
export const isTaxInclusive = (price: { taxBehavior?: string; taxInclusive?: boolean }): boolean =>
  price.taxBehavior === 'inclusive' || price.taxInclusive === true;

/** The three calls by which a checkout buys something. */
export interface CheckoutPath {
  mint(isFresh: boolean, signal: AbortSignal): Promise<Cart>;
  settle(request: ChargeRequest): Promise<PurchaseAnswer>;
  resume(request: ResumeRequest): Promise<PurchaseAnswer>;
}

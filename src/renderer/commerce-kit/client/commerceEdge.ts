import type {
  AddressSuggestion,
  AttachAnswer,
  AttachRequest,
  BillingAddress,
  BillingInformation,
  SavedPaymentMethod,
  SetupAction,
} from '../../client/credits/prepaid.ts';
import type { Cart, ChargeRequest, PurchaseAnswer, Totals } from './checkoutPath.ts';
import type { BrowseRequest, CheckoutSessionRequest } from './requests.ts';
import type { PlanSelection, SubscriptionRow } from './subscriptionRows.ts';

export interface CheckoutSession {
  sessionToken: string;
  expiresAt: number;
  [field: string]: unknown;
}

export interface PaymentMethodsRequest {
  /** Such as "STRIPE". */
  provider: string;
  teamId?: string;
}

export interface AddressRequest extends PaymentMethodsRequest {
  paymentMethodId: string;
}

export interface PlanChangeRequest extends PlanSelection {
  subscriptionId: string;
  country: string;
  platform: string;
  product: string;
  /** The id of the journey that led here. */
  fid?: string;
}

export interface ZellMoneyLinkRequest {
  /** Empty at first, then the id of the approval that is waited for. */
  exchangeId: string;
  /** The account as it was entered. */
  paymentMethodId: string;
  idempotencyKey: string;
}

export interface AddressSearch {
  query: string;
  regionCode: string;
}

export interface RenewalRequest {
  paymentMethodId: string;
  /** The same until the service has said whether the renewal is paid. */
  idempotencyKey: string;
}
export type RenewalAnswer = { kind: 'paid' } | { kind: 'action-required'; action: SetupAction };

export type CancelAnswer =
  { kind: 'store-managed' } | { kind: 'cancelled'; effectiveAt: number; ended?: boolean };
export type ReinstateAnswer =
  { kind: 'reinstated'; renewsAt: number } | { kind: 'store-managed' | 'action-required' };

/** What the commerce client is built on. A service leaves out what it doesn't offer. */
export interface CommerceEdge {
  capabilities: { authed: boolean };
  browse(request: BrowseRequest): Promise<unknown>;
  createCheckoutSession(request: CheckoutSessionRequest): Promise<CheckoutSession>;
  adoptCheckoutSession(sessionToken: string): Promise<CheckoutSession>;
  getCartForSession(request: {
    sessionToken: string;
    selections: readonly PlanSelection[];
    platform: string;
    fid?: string;
  }): Promise<Cart>;
  attachPaymentMethod(request: AttachRequest & PaymentMethodsRequest): Promise<AttachAnswer>;
  acquire(request: ChargeRequest): Promise<PurchaseAnswer>;
  getAcquisitionStatus(purchaseId: string): Promise<PurchaseAnswer>;
  getSubscriptions(): Promise<readonly SubscriptionRow[]>;
  cancelSubscription(request: { subscriptionId: string }): Promise<CancelAnswer>;
  listPaymentMethods(request: PaymentMethodsRequest): Promise<readonly SavedPaymentMethod[]>;
  prepareChangeSkuCart?(request: PlanChangeRequest & { idempotencyKey: string }): Promise<Cart>;
  updateAcquisition?(request: {
    subscriptionId: string;
    cartId: string;
    idempotencyKey: string;
    paymentMethodId?: string;
    storeProof?: string;
    returnUrl?: string;
  }): Promise<PurchaseAnswer>;
  estimateTax?(request: { cartId: string; billingAddress: BillingAddress }): Promise<Totals | undefined>;
  /** `stalled`: Zell Money doesn't answer. */
  linkZellMoney?(request: ZellMoneyLinkRequest): Promise<AttachAnswer | { kind: 'stalled' }>;
  reinstateSubscription?(request: {
    subscriptionId: string;
    paymentMethodId?: string;
  }): Promise<ReinstateAnswer>;
  setDefaultPaymentMethod?(request: AddressRequest): Promise<void>;
  removePaymentMethod?(request: AddressRequest): Promise<void>;
  /** Pays the renewal that the usual payment method could not. */
  payFailedRenewal?(request: RenewalRequest): Promise<RenewalAnswer>;
  getStripePublishableKey?(): Promise<string>;
  getPaymentMethodBillingAddress?(request: AddressRequest): Promise<BillingInformation>;
  setPaymentMethodBillingAddress?(request: AddressRequest & BillingInformation): Promise<void>;
  searchAddresses?(request: AddressSearch): Promise<readonly AddressSuggestion[]>;
}

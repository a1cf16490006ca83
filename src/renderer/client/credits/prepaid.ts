// The prepaid wallet as the partner's commerce kit gives it. The types stand here because the stores may not import
// the kit, which loads with the first dialog that needs it.

import type { Clock } from '../../../foundation/clock.ts';
import type { HardLimitFields } from '../../../foundation/model/accounts/spendLimit.ts';

/** Compared and added in millionths of a unit, never as fractions: 12.50 USD is 12,500,000. */
export interface Money {
  /** ISO 4217, in upper case. */
  currencyCode: string;
  unitMicros: number;
}

export interface AutoTopUp {
  enabled: boolean;
  threshold: Money;
  amount: Money;
  monthlyCap: Money | null;
}

export interface WalletHistoryItem {
  id: string;
  /** "purchase", "auto-purchase" and others. */
  kind: string;
  amount: Money;
  /** 0 when unknown. */
  createdAt: number;
  status?: 'succeeded' | 'pending' | 'failed';
  invoiceId?: string;
  /** Vetted before it is shown. */
  invoiceUrl?: string;
}

export interface SavedPaymentMethod {
  paymentMethodId: string;
  /** Such as "card" or "sepa_debit". */
  paymentType: string;
  isDefault: boolean;
  displayBrand?: string;
  last4?: string;
  expMonth?: number;
  expYear?: number;
  addedAt?: number;
}

export interface PrepaidWallet {
  balance: Money;
  limits: { minimum: Money; maximum: Money; monthlyCapMaximum: Money; presets: Money[] };
  availability:
    | { kind: 'available'; topUpMethod: 'saved-payment-method' | 'inline-payment-method' }
    | { kind: 'unavailable' };
  autoTopUp: AutoTopUp | null;
  /** The rule couldn't be read, so it isn't known whether there is one. */
  autoTopUpUnknown?: boolean;
  /** The rule is kept where it can't have a monthly cap. */
  hasNoMonthlyCap?: boolean;
  history: WalletHistoryItem[];
  /** The first is the default. */
  paymentMethods: SavedPaymentMethod[];
  monthlyUsage: Money | null;
  monthlySpendLimit: Money | null;
  /** What automatic top-ups have bought in this billing period. */
  autoToppedUp: Money | null;
  /** How much of what the plan includes is used. */
  includedUsage: { percentUsed: number; resetsAt?: number } | null;
  unifiedBilling: boolean;
}

export type TopUpOutcome =
  | { kind: 'succeeded'; amount: Money }
  | { kind: 'invoice'; amount: Money; invoiceUrl: string }
  | { kind: 'processing'; amount: Money; reference: string }
  | { kind: 'failed'; amount: Money; code: string; retriable: boolean };

/** Codes by which the service says "no", having done nothing. After any other failure nobody knows what it has done. */
export const PREPAID_REFUSALS = [
  'PERMISSION_DENIED',
  'RATE_LIMITED',
  'FAILED_PRECONDITION',
  'PAYMENT_METHOD_REQUIRED',
  'INVALID_ARGUMENT',
  'UNAUTHENTICATED',
  'UNIMPLEMENTED',
] as const;
export type PrepaidRefusalCode = (typeof PREPAID_REFUSALS)[number];

export interface CheckoutHandoff {
  kind: 'redirect';
  url: string;
}

export interface BillingAddress {
  /** ISO 3166 alpha-2. */
  regionCode: string;
  postalCode: string;
  administrativeAreaCode?: string;
  addressLines?: readonly string[];
  locality?: string;
}

export interface TaxId {
  /** Such as "gb_vat". */
  type: string;
  value: string;
}

/** What bills say of their payer. */
export interface BillingInformation {
  billingName?: string;
  billingEmail?: string;
  billingAddress?: BillingAddress;
  taxId?: TaxId;
}

export interface AttachRequest extends BillingInformation {
  /** What the card provider gave for the card. */
  paymentMethodId: string;
  /** The same for every attempt with one card, which is then saved once. */
  idempotencyKey: string;
  makeDefault?: boolean;
}

export interface AddressSuggestion {
  id: string;
  /** Such as the street. */
  mainText: string;
  secondaryText: string;
  /** Absent for the choice to type the whole address. */
  address?: BillingAddress;
}

/** Its owner has to approve in Zell Money. */
export const ZellMoneyApproval = 'PaymentMethodSetupAction.ZellMoneyApproval';

/** What the owner of a payment method has to do before it is saved or charged. */
export type SetupAction =
  | { kind: 'stripe-setup-action'; clientSecret: string }
  | { kind: typeof ZellMoneyApproval; exchangeId: string };

export type AttachAnswer =
  { kind: 'attached'; paymentMethodId: string } | { kind: 'action-required'; action: SetupAction };

/** Looks after the cards that pay for a wallet. */
export interface PaymentMethodsEdge {
  listPaymentMethods(): Promise<readonly SavedPaymentMethod[]>;
  /** For the card provider's own field. */
  getStripePublishableKey(): Promise<string>;
  attachPaymentMethod(request: AttachRequest): Promise<AttachAnswer>;
  setDefaultPaymentMethod(request: { paymentMethodId: string }): Promise<void>;
  removePaymentMethod(request: { paymentMethodId: string }): Promise<void>;
  getPaymentMethodBillingAddress(request: { paymentMethodId: string }): Promise<BillingInformation>;
  /** What is missing stays as it is. */
  setPaymentMethodBillingAddress?(request: { paymentMethodId: string } & BillingInformation): Promise<void>;
  searchAddresses?(request: { query: string; regionCode: string }): Promise<readonly AddressSuggestion[]>;
}

/** What the prepaid client stands on: the partner's service, or one in memory. */
export interface PrepaidEdge {
  getWallet(): Promise<PrepaidWallet>;
  topUp(purchase: { amount: Money; paymentMethodId: string }): Promise<TopUpOutcome>;
  startInlineTopUp?(purchase: { amount: Money; returnUrl: string }): Promise<CheckoutHandoff>;
  setAutoTopUpRule(rule: AutoTopUp | null): Promise<AutoTopUp | null>;
  setMonthlySpendLimit(limit: Money | null): Promise<Money | null>;
  /** Makes the next read of the wallet read its settings anew. */
  expireSettings?(): void;
  paymentMethods?: PaymentMethodsEdge;
}

export type PrepaidSubmission =
  | { kind: 'nothing' }
  | { kind: 'rule-saved'; rule: AutoTopUp | null }
  | { kind: 'top-up'; rule?: AutoTopUp | null; outcome: TopUpOutcome };

/** `success` whenever there is data, also while it is read again or after that has failed. */
export interface ReadSnapshot<T> {
  status: 'loading' | 'success' | 'error';
  data: T | undefined;
  error: unknown;
  isRevalidating: boolean;
}

/** Follows one read of the kit's cache. */
export interface ReadObserver<T> {
  subscribe(listener: () => void): () => void;
  /** The same object until something changes. */
  getSnapshot(): ReadSnapshot<T>;
  /** `restart` gives up a first read that is still under way. */
  refresh(how?: { restart?: boolean }): Promise<void>;
  dispose(): void;
}

export interface PrepaidClient {
  /** Missing where cards are looked after elsewhere. */
  readonly paymentMethods?: PaymentMethodsEdge | undefined;
  /** Never fetches. */
  peekWallet(): PrepaidWallet | undefined;
  observeWallet(): ReadObserver<PrepaidWallet>;
  fetchWallet(): Promise<PrepaidWallet>;
  /** Pass `withSettings` before a setting is changed. Otherwise the settings may be half a minute old. */
  invalidateWallet(how?: { withSettings?: boolean }): Promise<void>;
  submit(order: {
    amount: Money | null;
    rule?: AutoTopUp | null;
    paymentMethodId: string;
  }): Promise<PrepaidSubmission>;
  startInlineTopUp(amount: Money, options: { returnUrl: string }): Promise<CheckoutHandoff>;
  setAutoTopUpRule(rule: AutoTopUp | null): Promise<AutoTopUp | null>;
  setMonthlySpendLimit(limit: Money | null): Promise<Money | null>;
  dispose(): void;
}

/** Buys the amount whenever less than the threshold is left, in cents. */
export interface AutoTopUpCents {
  enabled: boolean;
  thresholdCents: number;
  topUpAmountCents: number;
}

/** The wallet's settings that the app's own backend keeps. What isn't set is missing. */
export interface MivrenSettings {
  monthlyUsageCents?: number;
  limitCents?: number;
  autoTopUp?: AutoTopUpCents;
}

export type SettingsWrite<T> =
  | { kind: 'ok'; value: T }
  /** The message is English, and for logs. */
  | { kind: 'refused'; code?: string; message?: string };

export interface MivrenSettingsPort {
  /** Null for an account that has no such settings. */
  readSettings(): Promise<MivrenSettings | null>;
  /** Null is no limit. Answers with the limit that holds from now on. */
  setAdditionalUsageLimit(limitCents: number | null): Promise<SettingsWrite<number | null>>;
  setAutoTopUpRule(rule: AutoTopUpCents | null): Promise<SettingsWrite<AutoTopUpCents | null>>;
}

/** What the stores use of the kit, once it is loaded. */
export interface CommerceRuntime {
  createQuavPrepaidEdge(options: { baseUrl: string; getBearer: () => Promise<string> }): PrepaidEdge;
  withMivrenOwnedSettings(edge: PrepaidEdge, port: MivrenSettingsPort, clock?: Clock): PrepaidEdge;
  createPrepaidClient(options: { edge: PrepaidEdge }): PrepaidClient;
  mivrenSettingsFromReads(reads: {
    eligible: boolean;
    spentThisMonthCents?: number;
    autoTopUp?: AutoTopUpCents;
    hardLimit: HardLimitFields;
  }): MivrenSettings | null;
  hardLimitWriteFromLimitCents(
    cents: number | null,
  ): { kind: 'ok'; fields: HardLimitFields } | { kind: 'refused'; message: string };
  /** Null is no limit. */
  limitCentsFromHardLimit(fields: HardLimitFields): number | null;
}

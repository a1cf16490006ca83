import { createContext, use } from 'react';
import type { BillingAddress, SavedPaymentMethod } from '../../client/credits/prepaid.ts';
import type { SetupHandlerRegistry } from './setupHandler.ts';

/** `fix` lets people choose what pays for a renewal that has failed. */
export type PaymentMethodsMode = 'manage' | 'fix';

/** What is being done with one payment method, or has failed. */
export interface MethodAttempt {
  kind: 'default' | 'remove' | 'fix';
  status: 'confirming' | 'submitting' | 'requires-action' | 'failed' | 'fixed';
  error?: unknown;
}

export interface AddAttempt {
  status: 'idle' | 'collecting' | 'submitting' | 'requires-action' | 'failed' | 'added';
  makeDefault: boolean;
  error?: unknown;
}

export interface PaymentMethodsState {
  /** Such as "STRIPE". */
  provider: string;
  teamId: string | undefined;
  mode: PaymentMethodsMode;
  paymentMethods: readonly SavedPaymentMethod[];
  /** By the payment method's id. */
  attempts: Readonly<Record<string, MethodAttempt | undefined>>;
  add: AddAttempt;
  /** Something runs, and nothing else can be begun. */
  busy: boolean;
  canSetDefault: boolean;
  canRemove(method: SavedPaymentMethod): boolean;
  canFix: boolean;
  /** Real cards are added on the billing page, as this app has no field for them. */
  canAdd: boolean;
  /** The card provider's field can take a card. */
  collectorReady: boolean;
  publishableKey: string | undefined;
  setupHandlers: SetupHandlerRegistry;
  actions: {
    setDefault(paymentMethodId: string): void;
    openRemove(paymentMethodId: string): void;
    cancelRemove(paymentMethodId: string): void;
    confirmRemove(paymentMethodId: string): void;
    chooseForRenewal(paymentMethodId: string): void;
    openAdd(): void;
    closeAdd(): void;
    /** Without an address, the provider's field has asked for it. */
    submitAdd(card: { billingAddress?: BillingAddress }): void;
    setAddMakeDefault(makeDefault: boolean): void;
    setCollectorReady(isReady: boolean): void;
    /** Another card has been entered, which the next press is to save. */
    noteOtherCard(): void;
  };
}

export const PaymentMethodsContext = createContext<PaymentMethodsState | null>(null);

export function usePaymentMethodsState(): PaymentMethodsState {
  const state = use(PaymentMethodsContext);
  if (!state) throw new Error('usePaymentMethodsState requires a <PaymentMethodsProvider> ancestor');
  return state;
}

export const isRunning = ({ status }: { status: string }): boolean =>
  status === 'submitting' || status === 'requires-action';

/** Whether there is a card that isn't saved yet. */
export const isAdding = ({ status }: Pick<AddAttempt, 'status'>): boolean =>
  status !== 'idle' && status !== 'added';

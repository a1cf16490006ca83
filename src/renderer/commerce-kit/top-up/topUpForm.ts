import { createContext, type ReactNode, use } from 'react';
import type {
  AutoTopUp,
  CheckoutHandoff,
  Money,
  PrepaidWallet,
  SavedPaymentMethod,
  TopUpOutcome,
} from '../../client/credits/prepaid.ts';
import type { FieldIssues, TopUpField, TopUpFormValues } from '../amounts/validate.ts';
import type { WalletRead } from './useWalletRead.ts';

/** `add` buys credits, `auto-top-up` changes the rule by which they are bought. */
export type TopUpView = 'add' | 'auto-top-up';

export type TopUpSettled =
  | { kind: 'inline'; amount: Money; handoff: CheckoutHandoff }
  /** With the balance before the purchase: until it differs, the new one isn't known. */
  | { kind: 'outcome'; outcome: TopUpOutcome; balanceBefore: Money }
  | { kind: 'rule-saved' };

/** Nothing was charged, and nothing was saved. */
export type TopUpFailure = (
  | { kind: 'declined'; code: string; retriable: boolean }
  | { kind: 'error'; code?: string; message: string }
) & {
  /** The rule holds all the same: somebody has saved just this one meanwhile. */
  savedRule?: AutoTopUp;
};

/** What the page around a dialog decides about buying credits. */
export interface TopUpHostProps {
  /** Where the checkout page leads back to. */
  returnUrl: string;
  /** Shows a checkout within the dialog. Without it, or where it draws nothing, the dialog leads to the page. */
  renderEmbeddedCheckout?: ((handoff: CheckoutHandoff) => ReactNode) | undefined;
  /** How the offer of automatic top-ups begins. Off, unless the page says otherwise. */
  autoTopUpDefault?: 'on' | 'off' | undefined;
  /** The user is offered to have a rule saved with the purchase. */
  onAutoTopUpOfferEligible?: (() => void) | undefined;
}

/** A rule that is written together with a purchase, once that has succeeded. */
export interface AutoTopUpOffer {
  enabled: boolean;
  rule: AutoTopUp | null;
}

export interface TopUpForm {
  state: {
    wallet: WalletRead;
    /** As the fields show them. */
    values: TopUpFormValues;
    canonicalValues: TopUpFormValues;
    issues: FieldIssues;
    submitting: boolean;
    buying: boolean;
    ruleChanged: boolean;
    settled: TopUpSettled | null;
    failure: TopUpFailure | null;
    paymentMethod: SavedPaymentMethod | undefined;
    autoTopUpOffer: AutoTopUpOffer | null;
  };
  actions: {
    setValue(field: TopUpField, text: string): void;
    refuseInput(field: TopUpField): void;
    setPresetAmount(amount: Money): void;
    setPaymentMethod(paymentMethodId: string): void;
    /** The user has changed the payment methods: unless one was chosen, the default one pays. */
    followDefaultMethod(): void;
    setAutoTopUpEnabled(enabled: boolean): void;
    setHasMonthlyCap(hasMonthlyCap: boolean): void;
    setOfferedRule(rule: AutoTopUp): void;
    submit(): void;
  };
  meta: {
    view: TopUpView;
    currencyCode: string;
    fieldId(field: string): string;
  };
}

export const TopUpFormContext = createContext<TopUpForm | null>(null);

export function useTopUpForm(): TopUpForm {
  const form = use(TopUpFormContext);
  if (!form) throw new Error('useTopUpForm requires a <TopUpFormProvider> ancestor');
  return form;
}

/** The suggestion for a first rule. */
export const suggestedRule = ({ autoTopUp, limits }: PrepaidWallet): AutoTopUp => ({
  threshold: limits.minimum,
  amount: defaultAmount(limits),
  monthlyCap: null,
  ...autoTopUp,
  enabled: true,
});

export const defaultAmount = ({ presets, minimum }: PrepaidWallet['limits']): Money =>
  presets[1] ?? presets[0] ?? minimum;

import type {
  PaymentMethodsAnswer,
  WalletPaymentMethod,
} from '../../../../contracts/coordinator/virtualCards.ts';

/** What the wallet offers to pay with. */
export type MethodsView =
  | { kind: 'needs-auth' | 'account-closed' }
  | { kind: 'empty'; unavailableCount: number }
  | { kind: 'none-eligible'; reasonCode: string }
  | { kind: 'ready'; paymentMethods: readonly WalletPaymentMethod[]; unavailableCount: number };

/** Nothing when there is no list to be had: then the wallet's default pays. */
export function methodsViewOf(answer: PaymentMethodsAnswer): MethodsView | undefined {
  if (answer.status !== 'ok') {
    if (answer.status === 'unavailable') return undefined;
    return { kind: answer.status === 'needs_auth' ? 'needs-auth' : 'account-closed' };
  }
  const { paymentMethods, unavailableCount } = answer;
  const [first] = paymentMethods;
  if (!first) return { kind: 'empty', unavailableCount };
  return first.ineligibleReason && paymentMethods.every(({ ineligibleReason }) => ineligibleReason)
    ? { kind: 'none-eligible', reasonCode: first.ineligibleReason }
    : { kind: 'ready', paymentMethods, unavailableCount };
}

/** The chosen method, or else the wallet's default, as long as it can pay. */
export function selectedMethodOf(
  methods: readonly WalletPaymentMethod[],
  chosenId: string | undefined,
): WalletPaymentMethod | undefined {
  const usable = methods.filter(({ ineligibleReason }) => !ineligibleReason);
  return usable.find(({ id }) => id === chosenId) ?? usable.find(({ isDefault }) => isDefault) ?? usable[0];
}

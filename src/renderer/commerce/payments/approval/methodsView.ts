import type {
  PaymentMethodsAnswer,
  WalletPaymentMethod,
} from '../../../../contracts/coordinator/virtualCards.ts';
import type { ChosenWalletMethod } from '../../../client/answers/answerKinds.ts';

/** What the wallet offers to pay with. */
export type MethodsView =
  | { kind: 'needs-auth' | 'account-closed' }
  | { kind: 'empty'; unavailableCount: number }
  | { kind: 'none-eligible'; reasonCode: string }
  | { kind: 'ready'; paymentMethods: readonly WalletPaymentMethod[]; unavailableCount: number };

/** Undefined when the list is unavailable: then the wallet's default pays. */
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

/**
 * The chosen method while it can pay, or the wallet's default if none was chosen. Without a list, the chosen one stays
 * only if its name is known: nobody pays with a card that they don't see.
 */
export function selectedMethodOf(
  view: MethodsView | undefined,
  chosen: ChosenWalletMethod | undefined,
): ChosenWalletMethod | undefined {
  if (!view) return chosen?.name === undefined ? undefined : chosen;
  if (view.kind !== 'ready') return undefined;
  const usable = view.paymentMethods.filter(({ ineligibleReason }) => !ineligibleReason);
  // If the chosen one is gone, another mustn't take its place.
  if (chosen) return usable.find(({ id }) => id === chosen.id);
  return usable.find(({ isDefault }) => isDefault) ?? usable[0];
}

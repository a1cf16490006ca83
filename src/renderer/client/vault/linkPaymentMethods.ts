import type { PaymentMethodsAnswer } from '../../../contracts/coordinator/virtualCards.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { createHostResource } from '../reads/hostReads.ts';
import type { ObserverDeps } from '../telemetry/readObserver.ts';
import type { CoordinatorSource } from '../transport/source.ts';

const canPay = (answer: PaymentMethodsAnswer): boolean =>
  answer.status === 'unavailable' ||
  (answer.status === 'ok' && answer.paymentMethods.some(({ ineligibleReason }) => !ineligibleReason));

/** What the user's Link wallet can fund a purchase with. */
export function createLinkPaymentMethods(
  deps: ObserverDeps & { source: Pick<CoordinatorSource, 'listVirtualCardPaymentMethods'> },
) {
  const methods = createHostResource<PaymentMethodsAnswer>(deps, {
    domain: 'approvals',
    operation: 'listVirtualCardPaymentMethods',
    read: () => deps.source.listVirtualCardPaymentMethods(),
  });
  const armedKeys = new Set<string>();
  return {
    ...methods,
    /** For a card that may mount any number of times: only the first time reads. */
    armLoad(key: string): void {
      if (armedKeys.has(key)) return;
      armedKeys.add(key);
      void methods.load();
      void methods.heal();
    },
    requestRefresh: () => void methods.refresh(),
    /** The user may have added a card to the wallet, in their browser. */
    noteEveryFocus() {
      const answer = shownValue(methods.snapshots.get());
      if (answer && !canPay(answer)) void methods.refresh();
    },
    noteReconnect: () => void methods.heal(),
    reset() {
      armedKeys.clear();
      methods.reset();
    },
  };
}

export type LinkPaymentMethods = Pick<
  ReturnType<typeof createLinkPaymentMethods>,
  'snapshots' | 'armLoad' | 'requestRefresh'
>;

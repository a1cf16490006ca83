import type { PaymentMethodsAnswer } from '../../../contracts/coordinator/virtualCards.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createHostResource } from '../reads/hostReads.ts';

/** What the user's Link wallet can fund a purchase with. */
export function createLinkPaymentMethods(deps: Pick<ModuleDeps, 'source' | 'reports' | 'clock'>) {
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

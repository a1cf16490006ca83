import type { BillingAddress } from '../../client/credits/prepaid.ts';
import type { Totals } from './checkoutPath.ts';

export interface CheckoutSnapshot {
  status: string;
  /** Money is on its way, and nobody knows yet whether it arrives. */
  paymentPending: boolean;
  error?: { code: string } | undefined;
}

export interface CheckoutEvent {
  type: string;
}

/** One checkout from its cart to the end of its payment. */
export interface CheckoutMachine<
  Snapshot extends CheckoutSnapshot = CheckoutSnapshot,
  Event extends CheckoutEvent = CheckoutEvent,
> {
  getSnapshot(): Snapshot;
  subscribe(listener: () => void): () => void;
  send(event: Event): void;
  /** What the cart comes to at an address, without making it the buyer's. Undefined where nobody can say. */
  estimateTaxAt(address: BillingAddress): Promise<Totals | undefined>;
  dispose(): void;
}

export interface CheckoutHandle<
  Snapshot extends CheckoutSnapshot = CheckoutSnapshot,
  Event extends CheckoutEvent = CheckoutEvent,
> extends Omit<CheckoutMachine<Snapshot, Event>, 'subscribe'> {
  /** A retained listener goes on hearing of a payment after the view is gone. */
  subscribe(listener: () => void, how?: { retainOnDetach?: boolean }): () => void;
}

/** Lets only one checkout pay at a time. */
export function createPaymentClaim() {
  let holder: object | null = null;
  return {
    claim(by: object): boolean {
      holder ??= by;
      return holder === by;
    },
    release(by: object): void {
      if (holder === by) holder = null;
    },
  };
}

/** Keeps the machine running while its payment is pending, whatever becomes of the view. */
export function createCheckoutHandle<Snapshot extends CheckoutSnapshot, Event extends CheckoutEvent>(
  start: (claimPayment: () => boolean) => CheckoutMachine<Snapshot, Event>,
  deps: {
    payments: ReturnType<typeof createPaymentClaim>;
    onChange(snapshot: Snapshot): void;
  },
): CheckoutHandle<Snapshot, Event> {
  const self = {};
  const machine = start(() => deps.payments.claim(self));
  const detachable = new Set<() => void>();
  const retained = new Set<() => void>();
  let isLeft = false;
  let isOver = false;
  const isPaying = () => machine.getSnapshot().paymentPending;

  const dispose = () => {
    if (isOver) return;
    isLeft = true;
    detachable.clear();
    if (isPaying()) return;
    isOver = true;
    retained.clear();
    stopWatching();
    machine.dispose();
    deps.payments.release(self);
  };
  const stopWatching = machine.subscribe(() => {
    deps.onChange(machine.getSnapshot());
    for (const listener of [...detachable, ...retained]) listener();
    if (isLeft) dispose();
  });

  return {
    getSnapshot: machine.getSnapshot,
    estimateTaxAt: machine.estimateTaxAt,
    subscribe(listener, { retainOnDetach = false } = {}) {
      if (isOver) return () => {};
      const list = retainOnDetach ? retained : detachable;
      list.add(listener);
      return () => void list.delete(listener);
    },
    send(event) {
      if (isOver) return;
      if (event.type !== 'cancel') return machine.send(event);
      if (isPaying()) return;
      machine.send(event);
      dispose();
    },
    dispose,
  };
}

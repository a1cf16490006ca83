import { type Clock, realClock } from '../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import type { BillingAddress, SetupAction } from '../../client/credits/prepaid.ts';

/** Whatever collects a new card. */
export interface SetupHandler {
  /** Lets the field say what is missing in it. */
  check(): Promise<unknown>;
  /** "invalid" once the field itself says what is wrong. */
  resolvePaymentMethod(request: {
    billingAddress?: BillingAddress;
  }): Promise<{ paymentMethodId: string } | 'invalid'>;
  handleAction(action: SetupAction): Promise<void>;
}

export interface SetupHandlerRegistry {
  handle(): SetupHandler | null;
  /** Null when none comes in time. */
  whenRegistered(timeoutMs: number): Promise<SetupHandler | null>;
  register(handler: SetupHandler): () => void;
}

export function createSetupHandlerRegistry(clock: Clock = realClock): SetupHandlerRegistry {
  let registered: SetupHandler | null = null;
  const waiters = new Set<(handler: SetupHandler | null) => void>();
  return {
    handle: () => registered,
    whenRegistered(timeoutMs) {
      if (registered) return Promise.resolve(registered);
      return new Promise((resolve) => {
        const end = (handler: SetupHandler | null) => {
          timer.dispose();
          waiters.delete(end);
          resolve(handler);
        };
        const timer = createDelayPolicy({ name: 'payment-setup', delayMs: timeoutMs, clock }).arm(() =>
          end(null),
        );
        waiters.add(end);
      });
    },
    register(handler) {
      if (registered && registered !== handler)
        throw new Error('a PaymentMethodsProvider supports one registered setup handler at a time');
      registered = handler;
      for (const end of [...waiters]) end(handler);
      return () => {
        if (registered === handler) registered = null;
      };
    },
  };
}

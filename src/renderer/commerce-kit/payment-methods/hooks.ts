import { useMemo } from 'react';
import type {
  BillingAddress,
  ReadObserver,
  ReadSnapshot,
  SavedPaymentMethod,
} from '../../client/payments/prepaid.ts';
import { useCommerce } from '../CommerceProvider.tsx';
import { useReadObserver } from '../wallet/usePrepaidWallet.ts';

/** The card provider. Its cards are the only ones that can be added here. */
export const CARD_PROVIDER = 'STRIPE';

/** In the place of a read that isn't made. */
function unread(status: 'success' | 'error'): ReadObserver<never> {
  const snapshot: ReadSnapshot<never> = { status, data: undefined, error: undefined, isRevalidating: false };
  return { subscribe: () => () => {}, getSnapshot: () => snapshot, refresh: async () => {}, dispose() {} };
}
const [nothing, notServed] = [unread('success'), unread('error')];
const none: readonly SavedPaymentMethod[] = [];

export function usePaymentMethods({ provider }: { provider: string }) {
  const { client } = useCommerce();
  const observer = useMemo(
    (): ReadObserver<readonly SavedPaymentMethod[]> =>
      client.capabilities.authed ? client.observePaymentMethods({ provider }) : nothing,
    [client, provider],
  );
  const { status, data = none, error, isRevalidating } = useReadObserver(observer);
  return { status, paymentMethods: data, isRevalidating, error, refresh: observer.refresh };
}

/** Without a key, no card can be entered. */
export function useStripePublishableKey() {
  const { client } = useCommerce();
  const observer = useMemo(
    (): ReadObserver<string> =>
      client.servesStripePublishableKey ? client.observeStripePublishableKey() : notServed,
    [client],
  );
  const { status, data: publishableKey, error } = useReadObserver(observer);
  return { status, publishableKey, error, refresh: observer.refresh };
}

/** The address that bills go to, which is that of the first payment method. */
export function useBillingAddress(): {
  status: ReadSnapshot<unknown>['status'];
  billingAddress: BillingAddress | undefined;
} {
  const { client } = useCommerce();
  const methods = usePaymentMethods({ provider: CARD_PROVIDER });
  const paymentMethodId = methods.paymentMethods[0]?.paymentMethodId;
  const observer = useMemo(
    (): ReadObserver<{ billingAddress?: BillingAddress }> =>
      paymentMethodId && client.servesPaymentMethodBillingAddress
        ? client.observePaymentMethodBillingAddress({ provider: CARD_PROVIDER, paymentMethodId })
        : nothing,
    [client, paymentMethodId],
  );
  const { status, data } = useReadObserver(observer);
  return {
    status: methods.status === 'success' ? status : methods.status,
    billingAddress: data?.billingAddress,
  };
}

import { useMemo } from 'react';
import type {
  BillingAddress,
  BillingInformation,
  ReadObserver,
  ReadSnapshot,
  SavedPaymentMethod,
  TaxId,
} from '../../client/credits/prepaid.ts';
import { useCommerce } from '../CommerceProvider.tsx';
import { useReadObserver } from '../wallet/usePrepaidWallet.ts';

/** The card provider. Its cards are the only ones that can be added here. */
export const CARD_PROVIDER = 'STRIPE';

/** Takes the place of a read that isn't made. */
function unread(status: 'success' | 'error'): ReadObserver<never> {
  const snapshot: ReadSnapshot<never> = { status, data: undefined, error: undefined, isRevalidating: false };
  return { subscribe: () => () => {}, getSnapshot: () => snapshot, refresh: async () => {}, dispose() {} };
}
export const nothing = unread('success');
const notServed = unread('error');
const none: readonly SavedPaymentMethod[] = [];

export interface MethodsOf {
  provider?: string;
  teamId?: string | undefined;
}

export function usePaymentMethods({ provider, teamId }: MethodsOf) {
  const { client } = useCommerce();
  const observer = useMemo(
    (): ReadObserver<readonly SavedPaymentMethod[]> =>
      client.capabilities.authed && provider
        ? client.observePaymentMethods({ provider, ...(teamId && { teamId }) })
        : nothing,
    [client, provider, teamId],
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

/** As people see and change it: whoever has no name has an empty one. */
export interface BillingInfo {
  name: string;
  email: string;
  address: BillingAddress | undefined;
  taxId: TaxId | undefined;
}

/** What bills say of their payer, which is kept with the first payment method. */
export function useBillingInfo({ teamId }: { teamId?: string | undefined } = {}) {
  const { client } = useCommerce();
  const methods = usePaymentMethods({ provider: CARD_PROVIDER, teamId });
  const paymentMethodId = methods.paymentMethods[0]?.paymentMethodId;
  const first = useMemo(
    () => paymentMethodId && { provider: CARD_PROVIDER, paymentMethodId, ...(teamId && { teamId }) },
    [paymentMethodId, teamId],
  );
  const observer = useMemo(
    (): ReadObserver<BillingInformation> =>
      first && client.servesPaymentMethodBillingAddress
        ? client.observePaymentMethodBillingAddress(first)
        : nothing,
    [client, first],
  );
  const read = useReadObserver(observer);
  const status = methods.status === 'success' ? read.status : methods.status;
  const billingInfo = useMemo((): BillingInfo | undefined => {
    if (status !== 'success' || !read.data) return undefined;
    const { billingName = '', billingEmail = '', billingAddress, taxId } = read.data;
    return { name: billingName, email: billingEmail, address: billingAddress, taxId };
  }, [status, read.data]);
  return {
    status,
    billingInfo,
    hasPaymentMethod: first !== undefined,
    async save({ name = '', address, taxId }: Partial<Omit<BillingInfo, 'email'>>): Promise<void> {
      if (!first) throw new Error('a billing save needs a saved card');
      await client.setPaymentMethodBillingAddress({
        ...first,
        ...(address && { billingAddress: address }),
        ...(name.trim() && { billingName: name.trim() }),
        ...(taxId && { taxId }),
      });
    },
  };
}

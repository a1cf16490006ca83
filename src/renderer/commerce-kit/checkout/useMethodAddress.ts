import { useEffect, useMemo, useState } from 'react';
import type { BillingAddress, BillingInformation, ReadObserver } from '../../client/credits/prepaid.ts';
import { type MethodAddress, MethodAddressUse, type Totals } from '../client/checkoutPath.ts';
import { useCommerce } from '../CommerceProvider.tsx';
import { CARD_PROVIDER, nothing } from '../payment-methods/hooks.ts';
import { useReadObserver } from '../wallet/usePrepaidWallet.ts';
import type { OpenCheckout } from './useCheckout.ts';

interface Quote {
  address: BillingAddress;
  cartRevision: number;
  totals: Totals;
}

/** The address that is kept with a saved payment method, and what the cart comes to there. */
export function useMethodAddress(
  { checkout, state: { cartRevision } }: OpenCheckout,
  { paymentMethodId, teamId }: { paymentMethodId: string | undefined; teamId: string | undefined },
): MethodAddress | undefined {
  const { client } = useCommerce();
  const observer = useMemo(
    (): ReadObserver<BillingInformation> =>
      paymentMethodId && client.servesPaymentMethodBillingAddress
        ? client.observePaymentMethodBillingAddress({
            provider: CARD_PROVIDER,
            paymentMethodId,
            ...(teamId && { teamId }),
          })
        : nothing,
    [client, paymentMethodId, teamId],
  );
  const address = useReadObserver(observer).data?.billingAddress;
  const [quote, setQuote] = useState<Quote>();
  useEffect(() => {
    if (!address || cartRevision === 0) return;
    let isOver = false;
    checkout.estimateTaxAt(address).then(
      (totals) => isOver || setQuote(totals && { address, cartRevision, totals }),
      // Without a quote, the tax is added when the buyer pays.
      () => {},
    );
    return () => {
      isOver = true;
    };
  }, [checkout, address, cartRevision]);
  if (!address) return undefined;
  return quote?.address === address && quote.cartRevision === cartRevision
    ? { use: MethodAddressUse.Quoted, address, totals: quote.totals }
    : { use: MethodAddressUse.Fallback, address };
}

import { useEffect, useState } from 'react';
import { Row, Rows } from '../../platform/gallery/galleryRows.tsx';
import type { GallerySection } from '../../platform/gallery/gallerySection.ts';
import { CommerceBusinessError } from '../businessError.ts';
import type { PurchaseAnswer } from '../client/checkoutPath.ts';
import { createCommerceClient } from '../client/commerceClient.ts';
import type { CommerceEdge } from '../client/commerceEdge.ts';
import { createPrepaidOnlyCommerceEdge } from '../client/prepaidOnlyEdge.ts';
import type { PlanSelection, SubscriptionRow } from '../client/subscriptionRows.ts';
import { CommerceProvider, useCommerce } from '../CommerceProvider.tsx';
import { Button } from '../design/Button.tsx';
import { KitStage } from '../design/galleryStage.tsx';
import { Text } from '../design/Text.tsx';
import { formatMoneyAmount } from '../formatMoney.ts';
import { moneyFromUnits } from '../money.ts';
import { useReadObserver } from '../wallet/usePrepaidWallet.ts';
import { createCheckoutMachine } from './machine.ts';
import { createPlanChangePath, createSessionCheckoutPath } from './paths.ts';

const section: GallerySection = {
  group: 'Partner’s kit',
  title: 'Checkout',
  Content: () => (
    <KitStage>
      <Rows>
        <Row label="everyday">
          <Shop />
        </Row>
        <Row label="bank is slow">
          <Shop first={{ status: 'PENDING' }} />
        </Row>
        <Row label="declined at first">
          <Shop first={{ status: 'FAILED' }} />
        </Row>
      </Rows>
    </KitStage>
  ),
};
export default section;

const [pro, max] = ['pro', 'max'].map(
  (skuId): PlanSelection => ({ skuId, pricingId: 'monthly', quantity: 1 }),
);
const platform = 'STRIPE';
const market = { product: 'bots', country: 'GB', platform };
const MONTH_MS = 30 * 86_400_000;

/** Sells plans in memory. `first` is what comes of the first charge. */
function createShop(first: Partial<PurchaseAnswer> = {}): CommerceEdge {
  let held: SubscriptionRow[] = [];
  let charges = 0;
  let wanted = pro!;
  const cart = async () => ({
    ...{ cartId: 'cart', catalogVersion: '1', expiresAt: Date.now() + 600_000 },
    total: moneyFromUnits(wanted.skuId === 'pro' ? 20 : 200, 'USD'),
  });
  const deliver = async (): Promise<PurchaseAnswer> => {
    const row = { status: 'ACTIVE', components: [], catalogVersion: '1', billingPlatform: platform };
    held = [{ ...row, subscriptionId: 'one', items: [wanted], startsAt: Date.now() }];
    return { status: 'SUCCEEDED', purchaseId: 'one', subscriptionId: 'one' };
  };
  return {
    ...createPrepaidOnlyCommerceEdge(),
    createCheckoutSession: async () => ({ sessionToken: 'token', expiresAt: Date.now() + 600_000 }),
    getSubscriptions: async () => held,
    getCartForSession({ selections }) {
      wanted = selections[0]!;
      return cart();
    },
    acquire: async () =>
      charges++ === 0 && first.status ? { status: first.status, purchaseId: 'one' } : deliver(),
    getAcquisitionStatus: deliver,
    prepareChangeSkuCart({ skuId, pricingId, quantity }) {
      wanted = { skuId, pricingId, quantity };
      return cart();
    },
    updateAcquisition: deliver,
    cancelSubscription: async () => ({ kind: 'cancelled', effectiveAt: Date.now() + MONTH_MS }),
    reinstateSubscription: async () => ({ kind: 'reinstated', renewsAt: Date.now() + MONTH_MS }),
    async attachPaymentMethod() {
      throw new CommerceBusinessError('UNIMPLEMENTED', 'no new cards here', { retriable: false });
    },
  };
}

function Shop({ first }: { first?: Partial<PurchaseAnswer> }) {
  const [client] = useState(() => createCommerceClient({ edge: createShop(first), market }));
  useEffect(() => client.dispose, [client]);
  return (
    <CommerceProvider client={client}>
      <Plans />
    </CommerceProvider>
  );
}

function Plans() {
  const { client, locale } = useCommerce();
  const [subscriptions] = useState(client.observeSubscriptions);
  const [session] = useState(() => client.observeCheckoutSession());
  const [held] = useReadObserver(subscriptions).data ?? [];
  const offer = useReadObserver(session).data;
  const [shown, setShown] = useState('');

  const buy = (plan: PlanSelection) => {
    const selections = [plan];
    const path = held
      ? createPlanChangePath(client, { ...plan, ...market, subscriptionId: held.subscriptionId })
      : client.refuseHeldPlans(
          createSessionCheckoutPath({
            ...{ edge: client.edge, selections, platform },
            getSessionToken: async () => offer!.sessionToken,
          }),
          { selections },
        );
    const checkout = client.startCheckout(
      (claimPayment) =>
        createCheckoutMachine({
          ...{ path, platform, claimPayment },
          attachPaymentMethod: (request) => client.attachPaymentMethod({ ...request, provider: platform }),
        }),
      { claimsPayment: true },
    );
    checkout.subscribe(() => {
      const { status, cart, error } = checkout.getSnapshot();
      setShown(
        [cart && formatMoneyAmount(cart.total, locale), status, error?.code].filter(Boolean).join(', '),
      );
      if (status === 'succeeded' || status === 'failed') queueMicrotask(checkout.dispose);
    });
    checkout.send({ type: 'start' });
    checkout.send({ type: 'confirm', payment: { paymentMethodId: 'card' } });
  };
  const change = { subscriptionId: held?.subscriptionId ?? '' };
  return (
    <>
      <Button disabled={!offer} onClick={() => buy(pro!)}>
        Pro
      </Button>
      <Button disabled={!offer} onClick={() => buy(max!)}>
        Max
      </Button>
      {held?.status === 'ACTIVE' && (
        <Button variant="ghost" onClick={() => void client.cancelSubscription(change)}>
          Cancel
        </Button>
      )}
      {held?.status === 'EXPIRING' && (
        <Button variant="ghost" onClick={() => void client.reinstateSubscription(change)}>
          Keep
        </Button>
      )}
      <Text>{held ? `${held.items[0]!.skuId}: ${held.status}` : 'No plan yet'}</Text>
      <Text color="secondary">{shown}</Text>
    </>
  );
}

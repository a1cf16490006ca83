import { useState } from 'react';
import { TEST_STORE, testTokenOf } from '../../../foundation/model/payments/testCards.ts';
import { Row, Rows } from '../../platform/gallery/galleryRows.tsx';
import type { GallerySection } from '../../platform/gallery/gallerySection.ts';
import { useGalleryTheme } from '../../platform/gallery/useGalleryTheme.ts';
import type { PlanSelection } from '../client/subscriptionRows.ts';
import { useCommerce } from '../CommerceProvider.tsx';
import { Button } from '../design/Button.tsx';
import { Callout, CalloutAction } from '../design/controls/Callout.tsx';
import { Modal } from '../design/modal/Modal.ts';
import { Text } from '../design/Text.tsx';
import { GalleryShop } from '../galleryShop.tsx';
import { useReadObserver } from '../wallet/usePrepaidWallet.ts';
import { createAttemptKeeper } from './attempt.ts';
import { APP_STORE, CheckoutPanel } from './CheckoutPanel.tsx';

const shops = [
  { label: 'by card', account: 'card', platform: 'STRIPE' },
  { label: 'by Zell Money', account: 'zell', platform: 'ZELL_MONEY' },
  { label: 'by a phone’s app store', account: 'store', platform: APP_STORE, hasStore: true },
  { label: 'by an app store that isn’t there', account: 'nostore', platform: APP_STORE },
];

const section: GallerySection = {
  group: 'Partner’s kit',
  title: 'Checkout',
  Content() {
    const theme = useGalleryTheme();
    return (
      <Rows>
        {shops.map(({ label, account, ...plans }) => (
          <Row key={account} label={label}>
            <GalleryShop visitor={account} theme={theme}>
              <Plans {...plans} account={account} />
            </GalleryShop>
          </Row>
        ))}
      </Rows>
    );
  },
};
export default section;

const plans = ['lite', 'pro', 'max'].map(
  (skuId): PlanSelection => ({ skuId, pricingId: `${skuId}-monthly`, quantity: 1 }),
);
const STORE_MS = 1500;

function Plans({ account, platform, hasStore }: { account: string; platform: string; hasStore?: boolean }) {
  const { client } = useCommerce();
  const [subscriptions] = useState(client.observeSubscriptions);
  const [session] = useState(() => client.observeCheckoutSession());
  const { data, status } = useReadObserver(subscriptions);
  const [held] = data ?? [];
  const offer = useReadObserver(session).data;
  const keeperOf = ({ pricingId }: PlanSelection) =>
    createAttemptKeeper(sessionStorage, { account, pricingId });
  // A payment goes on after the page was loaded anew.
  const [wanted, setWanted] = useState(() => plans.find((plan) => keeperOf(plan).read()));

  if (status === 'error')
    return (
      <Callout tone="danger">
        <span>The partner isn’t there. npm run gallery brings it along.</span>
        <CalloutAction>
          <Button size="sm" onClick={() => void subscriptions.refresh()}>
            Try again
          </Button>
        </CalloutAction>
      </Callout>
    );
  const change = { subscriptionId: held?.subscriptionId ?? '' };
  return (
    <div className="zell-checkout-plans">
      {plans.map((plan) => (
        <Button key={plan.skuId} onClick={() => setWanted(plan)}>
          {plan.skuId}
        </Button>
      ))}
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
      <Text>
        {held ? `${held.items[0]!.skuId}: ${held.status}` : 'No plan yet'}
        {held?.scheduledChange && `, then ${held.scheduledChange.skuId}`}
      </Text>
      <Modal open={wanted !== undefined} onOpenChange={() => setWanted(undefined)}>
        <Modal.Content>
          <Modal.Header>
            <Modal.Title>{wanted?.skuId}</Modal.Title>
          </Modal.Header>
          <Modal.Body>
            {wanted && (
              <CheckoutPanel
                country={country}
                keeper={keeperOf(wanted)}
                purchase={{
                  selections: [wanted],
                  platform,
                  collectBillingEmail: true,
                  getSessionToken: async (isFresh) => {
                    if (isFresh || !offer) await session.refresh();
                    return session.getSnapshot().data!.sessionToken;
                  },
                  ...(held && {
                    change: { ...wanted, ...change, product: 'bots', country, platform },
                  }),
                  ...(hasStore && {
                    async buyInApp() {
                      await new Promise((resolve) => setTimeout(resolve, STORE_MS));
                      return testTokenOf(TEST_STORE);
                    },
                  }),
                }}
                onClose={() => setWanted(undefined)}
              />
            )}
          </Modal.Body>
        </Modal.Content>
      </Modal>
    </div>
  );
}
const country = 'GB';

import { act } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { TEST_CARDS_KEY } from '../../../foundation/model/payments/testCards.ts';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { writeInto } from '../amounts/testing/writeInto.ts';
import { createCommerceClient } from '../client/commerceClient.ts';
import type { CommerceEdge } from '../client/commerceEdge.ts';
import { createPrepaidOnlyCommerceEdge } from '../client/prepaidOnlyEdge.ts';
import { CommerceProvider } from '../CommerceProvider.tsx';
import { CommerceRoot } from '../CommerceRoot.tsx';
import { moneyFromUnits } from '../money.ts';
import { createMemoryEdge } from '../wallet/memoryEdge.ts';
import { createPrepaidClient } from '../wallet/prepaidClient.ts';
import { CheckoutPanel } from './CheckoutPanel.tsx';

const settle = () => act(async () => new Promise((resolve) => setTimeout(resolve, 30)));
const press = async (selector: string, label: string) => {
  await settle();
  const pressed = await vi.waitUntil(() =>
    [...document.querySelectorAll<HTMLElement>(selector)].findLast((one) =>
      one.textContent.startsWith(label),
    ),
  );
  await act(async () => pressed.click());
  await settle();
};

test('a saved card isn’t billed to the address typed for a new one', async () => {
  const acquire = vi.fn<CommerceEdge['acquire']>(async () => ({ status: 'SUCCEEDED', purchaseId: 'a' }));
  const client = createCommerceClient({
    market: { product: 'bots', country: 'GB', platform: 'STRIPE' },
    edge: {
      ...createPrepaidOnlyCommerceEdge(),
      capabilities: { authed: true },
      listPaymentMethods: async () => [
        {
          paymentMethodId: 'saved',
          paymentType: 'card',
          isDefault: true,
          displayBrand: 'Novapay',
          last4: '4242',
        },
      ],
      getCartForSession: async () => ({
        cartId: 'cart',
        expiresAt: Infinity,
        total: moneyFromUnits(20, 'USD'),
      }),
      getSubscriptions: async () => [],
      getStripePublishableKey: async () => TEST_CARDS_KEY,
      acquire,
    },
  });
  const wallet = createPrepaidClient({ edge: createMemoryEdge().edge });
  onTestFinished(client.dispose);
  onTestFinished(wallet.dispose);
  await mount(
    <CommerceRoot prepaidClient={wallet} themeType="dark" locale="en-GB" onOpenUrl={() => {}}>
      <CommerceProvider client={client} locale="en-GB">
        <CheckoutPanel
          purchase={{
            selections: [{ skuId: 'pro', pricingId: 'monthly', quantity: 1 }],
            platform: 'STRIPE',
            getSessionToken: async () => 'token',
          }}
          country="GB"
          keeper={{ read: () => undefined, keep() {} }}
          onClose={() => {}}
        />
      </CommerceProvider>
    </CommerceRoot>,
  );
  await press('[role="combobox"]', 'Novapay');
  await press('[role="option"]', 'New card');
  const postalCode = document.querySelector<HTMLInputElement>('[name="postalCode"]')!;
  await act(async () => {
    writeInto(postalCode, 'SA70 7BP', 0, 0);
    postalCode.dispatchEvent(new InputEvent('input', { bubbles: true, inputType: 'insertText', data: 'P' }));
  });
  await press('[role="combobox"]', 'New card');
  await press('[role="option"]', 'Novapay');
  await press('button', 'Pay');
  expect(acquire.mock.calls).toMatchObject([[{ payment: { paymentMethodId: 'saved' } }]]);
  expect(acquire.mock.calls[0]![0]).not.toHaveProperty('billingAddress');
});

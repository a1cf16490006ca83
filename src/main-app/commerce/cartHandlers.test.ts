import { expect, onTestFinished, test } from 'vitest';
import type { CartItem } from '../../contracts/host/cartItem.ts';
import { botIds } from '../../local-cloud/world/setup/startingIds.ts';
import { openBackendBench } from '../accounts/backend/testing/backendBench.ts';
import { cartHandlers } from './cartHandlers.ts';
import { createCartClient } from './clients/cart.ts';

const mug = (colour: string): CartItem => ({
  offerUrl: 'https://shop.test/mug',
  options: [{ name: 'Colour', value: colour }],
  title: 'Mug',
  imageUrl: '',
  variantLabel: colour,
  productUrl: '',
  store: { name: 'Shop', logoUrl: '', siteUrl: 'https://shop.test' },
  priceAmountCents: 1850,
  priceCurrency: 'EUR',
  productJson: '{"title":"Mug"}',
});

test('a cart goes through the backend: lines, a checkout and its end, removal; unreadable lines are left out', async () => {
  const bench = await openBackendBench();
  onTestFinished(() => bench.close());
  await bench.signIn('ada@example.test');
  const host = cartHandlers(createCartClient({ access: bench.access }));
  const [agentId, red, blue] = [botIds.server, { ...mug('Red'), listPriceAmountCents: 2400 }, mug('Blue')];

  await host.setCartItem({ agentId, item: red, quantity: 2 });
  await host.setCartItem({ agentId, item: { ...mug('Odd'), priceCurrency: 'euro' }, quantity: 1 });
  const addedAtMs = expect.any(Number);
  expect(await host.setCartItem({ agentId, item: blue, quantity: 1 })).toEqual([
    { item: red, quantity: 2, addedAtMs },
    { item: blue, quantity: 1, addedAtMs },
  ]);
  expect(await host.listCartItems({ agentId: botIds.box })).toEqual([]);

  const started = await host.startCartCheckout({ agentId, items: [blue], checkoutId: 'one' });
  expect(started.map(({ checkout }) => checkout?.status)).toEqual([undefined, 'pending']);
  await host.cancelCartCheckout({ agentId, checkoutId: 'one' });
  expect(await host.removeCartItems({ agentId, items: [red] })).toEqual([
    { item: blue, quantity: 1, addedAtMs },
  ]);
});

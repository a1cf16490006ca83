import { act } from 'react';
import { expect, test, vi } from 'vitest';
import type { CartLine } from '../../../contracts/host/cartItem.ts';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { CartLineRow } from './CartLineRow.tsx';

const lineOf = (title: string): CartLine => ({
  item: {
    offerUrl: `https://shop.test/${title}`,
    options: [],
    title,
    imageUrl: '',
    variantLabel: '',
    productUrl: '',
    store: { name: 'Shop', logoUrl: '', siteUrl: '' },
    priceAmountCents: 100,
    priceCurrency: 'EUR',
  },
  quantity: 1,
  addedAtMs: 1,
});

test.each([
  { removed: 'Atlas', next: 'Mug' },
  { removed: 'Flask', next: 'Mug' },
])('removing the $removed moves the focus to the row of the $next, not to its buttons', async (given) => {
  const { client } = await openTestClient(createTestHost(), createManualClock());
  const setQuantity = vi.fn();
  await mount(
    <TambClientProvider client={client}>
      {['Atlas', 'Mug', 'Flask'].map((title) => (
        <CartLineRow
          key={title}
          agentId="a"
          line={lineOf(title)}
          isHeld={false}
          ask={null}
          onSetQuantity={(quantity) => setQuantity(title, quantity)}
        />
      ))}
    </TambClientProvider>,
  );
  const rowOf = (title: string) =>
    [...document.querySelectorAll('li')].find((row) => row.textContent.includes(title))!;
  await act(async () => rowOf(given.removed).querySelector<HTMLElement>('[aria-label="Remove"]')!.click());
  expect(setQuantity.mock.calls).toEqual([[given.removed, 0]]);
  expect(document.activeElement).toBe(rowOf(given.next));
});

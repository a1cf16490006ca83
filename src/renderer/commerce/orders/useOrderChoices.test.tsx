import { expect, test, vi } from 'vitest';
import type { Order } from '../../../card-formats/orders/order.ts';
import { realClock } from '../../../foundation/clock.ts';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { TranscriptInteractionsProvider } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { useOrderChoices } from './useOrderChoices.ts';

const interactions = {
  agentId: 'bot',
  isReadOnly: false,
  resolveEntry: () => undefined,
  isEntryInScope: () => true,
  scrollToEntry() {},
  revealEntry() {},
};
const amex = { id: 'other', card: { brand: 'amex', last4: '0005', nickname: '' } };

test.each([
  ['is read', () => [amex], 'amex 0005 other'],
  ['can’t be read', () => Promise.reject(new Error('gone')), 'visa 4242'],
])(
  'a card that the Bot has misnamed is paid with as it is shown, when the vault %s',
  async (_, read, paid) => {
    const host = createTestHost();
    const list = vi.fn(read);
    const experiments = { featureGates: { orvo_bot_vault: true }, accountSlot: 'ada' };
    Object.assign(host.handlers, {
      getExperimentsSnapshot: () => experiments,
      listOrvoBotVaultCredentials: list,
    });
    const { client } = await openTestClient(host, realClock);
    const Payment = () => {
      const proposed = { method: 'vault_card', brand: 'visa', last4: '4242', cardId: 'other' } as const;
      const { payment } = useOrderChoices('entry', {} as Order, proposed).payment;
      return (
        payment.method === 'vault_card' && [payment.brand, payment.last4, payment.cardId].join(' ').trim()
      );
    };
    const { container } = await mount(
      <TambClientProvider client={client}>
        <TranscriptInteractionsProvider interactions={interactions}>
          <Payment />
        </TranscriptInteractionsProvider>
      </TambClientProvider>,
    );
    await vi.waitFor(() => expect(list).toHaveBeenCalled());
    await expect.poll(() => container.textContent).toBe(paid);
  },
);

import { act, type ReactNode } from 'react';
import { expect, test, vi } from 'vitest';
import type { Order } from '../../../card-formats/orders/order.ts';
import { realClock } from '../../../foundation/clock.ts';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { TranscriptInteractionsProvider } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { PickerRow } from '../payments/PickerRow.tsx';
import { PaymentSection } from './pickerSections.tsx';
import { useOrderChoices } from './useOrderChoices.ts';
import { rowInteractions } from '../../chat/entry-views/testing/rowInteractions.ts';

const interactions = rowInteractions();
const amex = { id: 'other', card: { brand: 'amex', last4: '0005', nickname: '' } };

/** Shows what an order's choices are with this vault. */
async function choicesWith(
  read: () => unknown,
  order: Partial<Order>,
  say: (choices: ReturnType<typeof useOrderChoices>) => ReactNode,
  handlers = {},
) {
  const host = createTestHost();
  const list = vi.fn(read);
  const experiments = { featureGates: { orvo_bot_vault: true }, accountSlot: 'ada' };
  Object.assign(host.handlers, {
    getExperimentsSnapshot: () => experiments,
    listOrvoBotVaultCredentials: list,
    ...handlers,
  });
  const { client } = await openTestClient(host, realClock);
  const proposed = { method: 'vault_card', brand: 'visa', last4: '4242', cardId: 'other' } as const;
  const Choices = () => say(useOrderChoices('entry', order as Order, proposed));
  const { container } = await mount(
    <TambClientProvider client={client}>
      <TranscriptInteractionsProvider interactions={interactions}>
        <Choices />
      </TranscriptInteractionsProvider>
    </TambClientProvider>,
  );
  await vi.waitFor(() => expect(list).toHaveBeenCalled());
  return { client, shown: () => container.textContent };
}

test.each([
  ['is read', () => [amex], 'amex 0005 other'],
  ['can’t be read', () => Promise.reject(new Error('gone')), 'visa 4242'],
])(
  'a card misnamed by the Bot is used for paying as it is shown, when the vault %s',
  async (_, read, paid) => {
    const { shown } = await choicesWith(read, {}, ({ payment: { payment } }) =>
      payment.method === 'vault_card' ? [payment.brand, payment.last4, payment.cardId].join(' ').trim() : '',
    );
    await expect.poll(shown).toBe(paid);
  },
);

test('an order offers saved addresses with their country, and none twice for the same person', async () => {
  const saved = (id: string, line1: string, country: string, name = 'Ada') => {
    const contact = { name, line1, line2: '', city: 'London', region: '', postalCode: 'N1', country };
    return { id, title: 'Home', contact };
  };
  const shipTo = { name: 'Ada', address: '3 Quay, London N1' };
  const { shown } = await choicesWith(
    () => [
      saved('a', '12 Mews', 'GB'),
      saved('b', '3 Quay', 'GB'),
      saved('c', '3 Quay', '', 'Ben'),
      saved('d', '3 Quay', '', ''),
    ],
    { shipTo },
    ({ contacts }) => contacts.map(({ shipTo: to }) => `${to?.name}: ${to?.address}`).join(' | '),
  );
  await expect
    .poll(shown)
    .toBe('Ada: 3 Quay, London N1 | Ada: 12 Mews, London N1, United Kingdom | Ben: 3 Quay, London N1');
});

test('correcting the offered address in the vault also corrects where the order is sent', async () => {
  const contact = { name: 'Ada', line2: '', city: 'London', region: '', postalCode: 'N1', country: '' };
  let line1 = '3 Quay';
  const { client, shown } = await choicesWith(
    () => [{ id: 'home', title: 'Home', contact: { ...contact, line1 } }],
    { shipTo: { name: 'Ada', address: '3 Quay, London N1' } },
    ({ contacts, contact: { shipTo }, followVault }) => (
      <button onClick={followVault}>{`${contacts.length}: ${shipTo?.address}`}</button>
    ),
  );
  await expect.poll(shown).toBe('1: 3 Quay, London N1');
  await act(async () => document.querySelector('button')!.click());
  line1 = '5 Quay';
  await act(() => client.orvoBotVault.refresh());
  await expect.poll(shown).toBe('2: 5 Quay, London N1');
});

test('a card added and chosen in another window is used in this one too', async () => {
  const cards: unknown[] = [];
  const { client, shown } = await choicesWith(
    () => [...cards],
    {},
    ({ payment: { payment } }) => (payment.method === 'vault_card' ? payment.last4 : ''),
  );
  await expect.poll(() => client.orvoBotVault.snapshots.get().status).toBe('ready');
  expect(shown()).toBe('4242');
  cards.push({ ...amex, id: 'new' });
  client.localAnswers.record('order-choice', { agentId: 'bot', entryId: 'entry' }, { paymentId: 'new' });
  await expect.poll(shown).toBe('0005');
});

test.each([
  ['address', { contactId: 'home' }],
  ['card', { paymentId: 'home' }],
])(
  'the Bot’s own %s doesn’t replace a chosen one that was removed, until it is chosen',
  async (_, chosen) => {
    const contact = {
      name: 'Ada',
      line1: '12 Mews',
      line2: '',
      city: '',
      region: '',
      postalCode: '',
      country: '',
    };
    let saved: unknown[] = [{ ...amex, id: 'home', title: 'Home', contact }];
    const { client, shown } = await choicesWith(
      () => saved,
      {},
      ({ isChoiceOutOfReach, isContactGone, isPaymentGone }) =>
        `${isChoiceOutOfReach ? 'waits' : 'can be paid'} ${isContactGone || isPaymentGone ? 'gone' : ''}`,
    );
    const choose = (choice: object) =>
      act(async () =>
        client.localAnswers.record('order-choice', { agentId: 'bot', entryId: 'entry' }, choice),
      );
    await choose(chosen);
    await expect.poll(shown).toBe('can be paid ');
    saved = [];
    await act(() => client.orvoBotVault.refresh());
    await expect.poll(shown).toBe('waits gone');
    await choose({ contactId: 'offered', paymentId: 'offered' });
    await expect.poll(shown).toBe('can be paid ');
  },
);

test('an order waits to learn whether the chosen wallet is connected, and keeps it if that fails', async () => {
  const catalog = Promise.withResolvers<never>();
  const { client, shown } = await choicesWith(
    () => [amex],
    {},
    ({ payment, isChoiceOutOfReach }) => (isChoiceOutOfReach ? 'waits' : payment.id),
    { getMcpCatalog: () => catalog.promise },
  );
  await expect.poll(() => client.orvoBotVault.snapshots.get().status).toBe('ready');
  client.localAnswers.record('order-choice', { agentId: 'bot', entryId: 'entry' }, { paymentId: 'shop_pay' });
  await expect.poll(shown).toBe('waits');
  catalog.reject(new Error('no answer'));
  await expect.poll(shown).toBe('shop_pay');
});

test.each([
  ['switched off', { status: 'disconnected', disabledByUser: true }],
  ['signed out', { status: 'initializing', hasDefaultSlotToken: false }],
])('a chosen wallet is used while its connector starts, but not once it is %s', async (_, ended) => {
  let server: object = { status: 'initializing', hasDefaultSlotToken: true };
  const { client, shown } = await choicesWith(
    () => [amex],
    {},
    ({ payment }) => payment.id,
    {
      getMcpCatalog: () => ({ plugins: [{ id: 'p', name: 'shop-pay' }] }),
      getMcpState: () => ({ servers: [{ id: 's', serverIdentifier: 's', pluginId: 'p', ...server }] }),
    },
  );
  client.localAnswers.record('order-choice', { agentId: 'bot', entryId: 'entry' }, { paymentId: 'shop_pay' });
  await expect.poll(shown).toBe('shop_pay');
  server = ended;
  client.mcp.refreshServers();
  await expect.poll(shown).toBe('offered');
});

test('while a chosen card can’t be read, the one that the Bot offers can be chosen instead', async () => {
  const { client, shown } = await choicesWith(
    () => Promise.reject(new Error('gone')),
    {},
    ({ payments, payment, choosePayment, isChoiceOutOfReach }) => (
      <PickerRow
        label={isChoiceOutOfReach ? 'waits' : 'can be paid'}
        menu={
          <PaymentSection
            options={payments}
            selectedOptionId={payment.id}
            onSelectOption={choosePayment}
            onNewPayment={() => {}}
          />
        }
      >
        {null}
      </PickerRow>
    ),
  );
  await act(async () =>
    client.localAnswers.record('order-choice', { agentId: 'bot', entryId: 'entry' }, { paymentId: 'new' }),
  );
  await expect.poll(shown).toBe('waits');
  const press = (selector: string) => act(async () => document.querySelector<HTMLElement>(selector)!.click());
  await press('.tamb-picker-row');
  await press('[role=menuitemradio]');
  await expect.poll(shown).toBe('can be paid');
});

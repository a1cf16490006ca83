import { expect, test, vi } from 'vitest';
import type { VaultContact, VaultCredential } from '../../../../contracts/host/vault.ts';
import { realClock } from '../../../../foundation/clock.ts';
import { createCell } from '../../../../foundation/resources/cell.ts';
import { openTestClient } from '../../../client/testing/testClient.ts';
import { createTestHost } from '../../../client/testing/testHost.ts';
import { changesByRead } from '../../forms/card-photos/changesByRead.ts';
import { createCardSaver } from './saveCard.ts';

const [visa, amex] = ['4000056655665556', '378282246310005'];
const lastRead = { cc_number: visa, cc_exp: '04/27', cc_name: 'Mira Vale' };
const values = { ...lastRead, cc_csc: '737', cc_nickname: 'Travel' };

test.each([
  ['the same card', { cc_number: visa, cc_exp: '04/28' }, { cc_exp: '04/28' }],
  [
    'another card, which takes nothing of the last one along',
    { cc_number: amex },
    { cc_number: amex, cc_exp: '', cc_name: '', cc_csc: '' },
  ],
  ['a side without a number', { cc_name: 'M. Vale' }, { cc_name: 'M. Vale' }],
])('what a form has after a new scan of %s', (_, read, changes) => {
  expect({ ...values, ...changesByRead({ read, lastRead, values }) }).toEqual({ ...values, ...changes });
});

test.each([
  ['corrected', { cc_name: 'Mira K. Vale' }],
  ['corrected in the number', { cc_number: amex }],
  ['added', { cc_csc: '123' }],
])('a photo of the card’s back doesn’t overwrite what the user has %s', (_, typed) => {
  const form = { ...lastRead, ...typed };
  const changes = changesByRead({ read: { ...lastRead, cc_csc: '737' }, lastRead, values: form });
  expect({ ...form, ...changes }).toEqual({ ...form, cc_csc: '737', ...typed });
});

test('a card is saved with the current address of its contact', async () => {
  const old = { billing_line1: '1 Old Road', billing_city: 'Bath' };
  const contact: VaultContact = {
    ...{ name: 'Mira', phone: '', email: '' },
    ...{ line1: '1 New Road', line2: '', city: 'Bristol', region: '', postalCode: '', country: 'GB' },
  };
  const sent: object[] = [];
  const save = createCardSaver({
    savedAddresses: createCell([{ id: 'home', title: 'Home', contact }]),
    updateCard: (card) => Promise.reject(sent.push(card)),
    createCard: () => Promise.reject(new Error('not new')),
    putContact: () => Promise.reject(new Error('not new')),
  });
  const saved = {
    ...{ id: 'card', title: '', username: '', notes: '' },
    sites: [],
    createdAtMs: 0,
    updatedAtMs: 0,
  };
  await save({ saved, values: old, billing: { kind: 'saved', id: 'home' } }).catch(() => {});
  const { name: _name, phone: _phone, email: _email, ...address } = contact;
  expect(sent).toMatchObject([{ billingAddressId: 'home', billingAddress: address }]);
});

test('a card isn’t saved to any vault if the account changes while its address is being saved', async () => {
  const host = createTestHost();
  const contact = Promise.withResolvers<Pick<VaultCredential, 'id'>>();
  const [putContact, createCard] = [vi.fn(() => contact.promise), vi.fn(() => ({ id: 'card' }))];
  Object.assign(host.handlers, {
    listOrvoBotVaultCredentials: () => [],
    putOrvoBotVaultContact: putContact,
    createOrvoBotVaultCard: createCard,
  });
  const { client } = await openTestClient(host, realClock);
  const address = { billing_line1: '1 New Road', billing_city: 'Bristol' };
  const saving = createCardSaver(client.orvoBotVault)({
    values: { ...values, ...address },
    billing: { kind: 'new', savesContact: true },
  });
  await vi.waitFor(() => expect(putContact).toHaveBeenCalled());
  host.signIn('bob');
  await expect(saving).rejects.toThrow();
  await vi.waitUntil(() => client.accountSlot.get() === 'bob');
  contact.resolve({ id: 'home' });
  expect(createCard).not.toHaveBeenCalled();
});

import { expect, test, vi } from 'vitest';
import {
  ORVO_BOT_VAULT_REFUSED,
  type VaultContact,
  type VaultCredential,
} from '../../../contracts/host/vault.ts';
import { realClock } from '../../../foundation/clock.ts';
import { EdgeCallFailure } from '../../../foundation/edge/edgeCallFailure.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { openTestClient } from '../testing/testClient.ts';
import { createTestHost } from '../testing/testHost.ts';
import { createLinkPaymentMethods } from './linkPaymentMethods.ts';
import { savedCardOf, savedLoginOf } from './mergedItems.ts';

const address = { line1: '1 Main St', line2: '', city: '', region: '', postalCode: '', country: 'US' };
const home: VaultContact = { ...address, name: 'Ada', phone: '', email: '' };
const item = (id: string, contact?: VaultContact): VaultCredential => ({
  id,
  title: id,
  username: '',
  notes: '',
  sites: [],
  createdAtMs: 0,
  updatedAtMs: 0,
  contact,
});

test('switching accounts clears the saved addresses and cancels reading a card photo', async () => {
  const host = createTestHost();
  const read = vi.fn<(args: Record<string, unknown>) => unknown>(() => new Promise(() => {}));
  const cancel = vi.fn();
  Object.assign(host.handlers, {
    listOrvoBotVaultCredentials: () => [
      item('login'),
      item('home', home),
      item('phone', { ...home, line1: '' }),
    ],
    readOrvoBotCardPhoto: read,
    cancelOrvoBotCardPhotoRead: cancel,
  });
  const { orvoBotVault, cardPhotos } = (await openTestClient(host, realClock)).client;
  await orvoBotVault.load();
  expect(orvoBotVault.savedAddresses.get()).toEqual([{ id: 'home', title: 'home', contact: home }]);

  const reading = cardPhotos.readCardPhoto({ photos: [] }, { signal: new AbortController().signal });
  host.signIn('bob');
  await expect(reading).rejects.toThrow();
  expect(cancel.mock.calls).toEqual([[{ readId: read.mock.calls[0]?.[0].readId }]]);
  await vi.waitFor(() => expect(orvoBotVault.savedAddresses.get()).toEqual([]));
});

test('an address corrected in one window is updated in the others', async () => {
  let stored = item('home', home);
  const openWindow = async () => {
    const host = createTestHost();
    Object.assign(host.handlers, {
      listOrvoBotVaultCredentials: () => [stored],
      putOrvoBotVaultContact: ({ contact }: { contact: VaultContact }) => (stored = item('home', contact)),
    });
    const { orvoBotVault } = (await openTestClient(host, realClock)).client;
    await orvoBotVault.load();
    return orvoBotVault;
  };
  const [settings, chat] = [await openWindow(), await openWindow()];
  const contact = { ...home, line1: '10 Main St', more: { emails: [], phones: [] } };
  await settings.putContact({ id: 'home', title: 'home', contact, notes: '' });
  await expect.poll(() => chat.savedAddresses.get()[0]?.contact.line1).toBe('10 Main St');
});

test('saving a contact keeps another computer’s changes, but never mixes two addresses', async () => {
  const host = createTestHost();
  const moved = { ...home, line1: '9 Quay St', city: 'Queens', email: 'ada@new.test', phone: '111' };
  const stored = { ...item('home', moved), notes: 'Ring twice' };
  const put = vi.fn((edited: object) => ({ ...stored, ...edited }));
  Object.assign(host.handlers, {
    listOrvoBotVaultCredentials: () => [stored],
    putOrvoBotVaultContact: put,
  });
  const { orvoBotVault } = (await openTestClient(host, realClock)).client;
  // The list is often read again while a form is open.
  await orvoBotVault.load();
  const more = { emails: [], phones: [] };
  const formWith = (edits: Partial<VaultContact>) => {
    const contact = { ...home, email: 'ada@example.test', more, ...edits };
    return { id: 'home', title: 'home', contact, notes: '' };
  };
  const save = async (edits: Partial<VaultContact>, ...tries: Partial<VaultContact>[]) => {
    await orvoBotVault.putContact(formWith(edits), [{}, ...tries].map(formWith));
    return put.mock.lastCall?.[0];
  };
  const kept = { id: 'home', title: 'home', notes: 'Ring twice' };
  expect(await save({ phone: '555' })).toEqual({ ...kept, contact: { ...moved, more, phone: '555' } });
  expect(await save({ line2: 'Apt 3' })).toEqual({
    ...kept,
    contact: { ...home, line2: 'Apt 3', email: 'ada@new.test', phone: '111', more },
  });
  // An earlier try may have saved this phone number, which the user has since deleted.
  expect(await save({}, { phone: '111' })).toEqual({ ...kept, contact: { ...moved, more, phone: '' } });
});

test('saving a login or card keeps what another computer has changed since its form opened', async () => {
  const host = createTestHost();
  const card = {
    ...{ brand: 'visa', last4: '4242', expMonth: 4, expYear: 2029, holderName: 'Ada', nickname: '' },
    ...{ billingAddressId: 'home', billingAddress: address },
  };
  const login = { ...item('login'), username: 'old', sites: ['https://a.test'] };
  const stored = [
    { ...login, username: 'new' },
    { ...item('card'), card: { ...card, expYear: 2031 } },
  ];
  const [putLogin, putCard] = [vi.fn(() => stored[0]), vi.fn(() => stored[1])];
  Object.assign(host.handlers, {
    listOrvoBotVaultCredentials: () => stored,
    putOrvoBotVaultCredential: putLogin,
    updateOrvoBotVaultCard: putCard,
  });
  const { orvoBotVault } = (await openTestClient(host, realClock)).client;
  const openedLogin = savedLoginOf(login);
  await orvoBotVault.putLogin({ ...openedLogin, notes: 'Books' }, [openedLogin]);
  expect(putLogin).toHaveBeenCalledWith({ ...openedLogin, username: 'new', notes: 'Books' });
  await orvoBotVault.putLogin({ ...openedLogin, password: 'secret' }, [openedLogin]);
  expect(putLogin).toHaveBeenLastCalledWith({ ...openedLogin, password: 'secret' });
  const openedCard = savedCardOf({ ...item('card'), card })!;
  // The contact behind the billing address has moved.
  const edited = { ...openedCard, notes: 'Food', billingAddress: { ...address, line1: '9 Quay St' } };
  await orvoBotVault.updateCard(edited, [openedCard]);
  expect(putCard).toHaveBeenCalledWith({ ...edited, expiry: '04/31' });
});

test('cancelling a new passkey closes its page, and a late answer from there is ignored', async () => {
  const host = createTestHost();
  const ceremony = Promise.withResolvers<void>();
  const cancel = vi.fn();
  Object.assign(host.handlers, {
    startPasskeyEnrollment: () => ({ status: 'sent' }),
    verifyPasskeyEnrollmentCode: ({ code }: { code: string }) =>
      code === '123456' ? { status: 'verified', enrollmentTicket: 't' } : { status: 'rejected', message: '' },
    beginPasskeyRegistration: () => ({
      status: 'begun',
      ceremony: { ceremonyId: 'c', ceremonyPath: '/orvo-bot/passkey/register', ceremonyToken: 'k' },
    }),
    runPasskeyCeremony: () => ceremony.promise,
    cancelPasskeyCeremony: cancel,
  });
  const { passkey } = (await openTestClient(host, realClock)).client;
  const step = () => passkey.enrollment.get()?.step;
  passkey.startEnrollment();
  await passkey.sendCode();
  await passkey.verifyCode('000000');
  expect(step()).toEqual({ kind: 'enter_code', problem: 'rejected' });
  await passkey.verifyCode('123456');
  const registering = passkey.register();
  await vi.waitFor(() => expect(step()).toEqual({ kind: 'registering' }));
  await new Promise((resolve) => setTimeout(resolve, 20));
  passkey.cancelEnrollment();
  await vi.waitFor(() => expect(cancel.mock.calls).toEqual([[{ ceremonyId: 'c' }]]));
  passkey.startEnrollment();
  ceremony.resolve();
  await registering;
  expect(step()).toEqual({ kind: 'intro' });
});

test('a passkey added elsewhere shows up when the list is loaded again', async () => {
  const host = createTestHost();
  const listed = ['first', 'second'].map((credentialId) => ({ credentialId }));
  host.handlers.listPasskeys = vi.fn(() => listed).mockReturnValueOnce(listed.slice(1));
  const { passkey } = (await openTestClient(host, realClock)).client;
  for (const value of [listed.slice(1), listed]) {
    passkey.loadPasskeys();
    await vi.waitFor(() => expect(passkey.passkeys.get()).toEqual({ status: 'ready', value }));
  }
});

test('a team Bot’s login that another manager has changed isn’t written over', async () => {
  const host = createTestHost();
  const put = vi.fn((login: object) => ({ ...item('a'), ...login }));
  let updatedAtMs = 1;
  Object.assign(host.handlers, {
    listTeamBotVaultLogins: () => [{ ...item('a'), updatedAtMs }],
    putTeamBotVaultLogin: put,
  });
  const { teamBotLogins } = (await openTestClient(host, realClock)).client;
  const login = { serverId: 's', id: 'a', title: 'a', username: 'mine', password: '', notes: '', sites: [] };
  const from = { ...item('a'), updatedAtMs };
  updatedAtMs = 2;
  await expect(teamBotLogins.put(login, from)).rejects.toThrow();
  expect(put).not.toHaveBeenCalled();
  await teamBotLogins.put(login, { ...from, updatedAtMs });
  expect(put).toHaveBeenCalledWith(login);
});

test.each([
  ['is lost', new Error('no answer'), 2, true],
  ['is no', new EdgeCallFailure({ code: ORVO_BOT_VAULT_REFUSED, detail: '' }), 1, false],
])(
  'when the answer to a new password %s, the form learns whether it was saved',
  async (_, first, calls, isSaved) => {
    const host = createTestHost();
    const put = vi
      .fn((login: object) => ({ ...item('a'), ...login }))
      .mockImplementationOnce(() => {
        throw first;
      });
    Object.assign(host.handlers, {
      listOrvoBotVaultCredentials: () => [item('a')],
      putOrvoBotVaultCredential: put,
    });
    const { orvoBotVault } = (await openTestClient(host, realClock)).client;
    const login = { id: 'a', title: 'a', username: '', password: 'new', notes: '', sites: [] };
    expect(
      await orvoBotVault.putLogin(login).then(
        () => true,
        () => false,
      ),
    ).toBe(isSaved);
    expect(put).toHaveBeenCalledTimes(calls);
  },
);

test('a form is told that saving failed even while the vault’s list doesn’t load', async () => {
  const host = createTestHost();
  Object.assign(host.handlers, {
    listOrvoBotVaultCredentials: () => new Promise(() => {}),
    putOrvoBotVaultCredential() {
      throw new Error('no answer');
    },
  });
  const { orvoBotVault } = (await openTestClient(host, realClock)).client;
  const login = { id: 'a', title: 'a', username: '', password: 'new', notes: '', sites: [] };
  await expect(orvoBotVault.putLogin(login)).rejects.toThrow();
});

test('a new login that wasn’t saved isn’t confused with one added by another computer', async () => {
  const host = createTestHost();
  const list = [item('a')];
  const putOrvoBotVaultCredential = vi.fn(() => {
    throw new Error('no answer');
  });
  Object.assign(host.handlers, { listOrvoBotVaultCredentials: () => [...list], putOrvoBotVaultCredential });
  const { orvoBotVault } = (await openTestClient(host, realClock)).client;
  await orvoBotVault.load();
  list.push(item('b'));
  const login = { id: '', title: 'b', username: '', password: 'mine', notes: '', sites: [] };
  await expect(orvoBotVault.putLogin(login)).rejects.toThrow();
  putOrvoBotVaultCredential.mockImplementationOnce(() => {
    list.push({ ...item('c'), title: 'b' });
    throw new Error('no answer');
  });
  expect(await orvoBotVault.putLogin(login)).toMatchObject({ id: 'c' });
});

test('a login isn’t added twice when its answer is lost and the vault can’t be read', async () => {
  const host = createTestHost();
  const list = [item('a')];
  let isAway = false;
  const answer = <Value>(value: Value): Value => {
    if (isAway) throw new Error('no answer');
    return value;
  };
  const putOrvoBotVaultCredential = vi.fn(({ id, title }: { id: string; title: string }) => {
    if (id === '') {
      list.push({ ...item(`new ${list.length}`), title });
      isAway = true;
    }
    return answer(list.find((one) => one.id === id));
  });
  Object.assign(host.handlers, {
    listOrvoBotVaultCredentials: () => answer([...list]),
    putOrvoBotVaultCredential,
  });
  const { orvoBotVault } = (await openTestClient(host, realClock)).client;
  const login = { id: '', title: 'b', username: '', password: 'mistyped', notes: '', sites: [] };
  await expect(orvoBotVault.putLogin(login)).rejects.toThrow();
  await expect(orvoBotVault.putLogin(login)).rejects.toThrow();
  isAway = false;
  expect(await orvoBotVault.putLogin({ ...login, password: 'mine' })).toMatchObject({ id: 'new 1' });
  expect(putOrvoBotVaultCredential.mock.lastCall).toMatchObject([{ id: 'new 1', password: 'mine' }]);
  expect(list).toHaveLength(2);
});

test('a new card is listed even if the vault can’t be read again after saving', async () => {
  const host = createTestHost();
  const card = { ...item('new'), card: { brand: 'visa', last4: '4242', expMonth: 4, expYear: 2031 } };
  const list = vi.fn(() => [item('a')]);
  Object.assign(host.handlers, {
    listOrvoBotVaultCredentials: list,
    createOrvoBotVaultCard() {
      list.mockImplementation(() => {
        throw new Error('no answer');
      });
      return card;
    },
  });
  const { orvoBotVault } = (await openTestClient(host, realClock)).client;
  await orvoBotVault.createCard({ cc_number: '4242424242424242', cc_exp: '04/31' });
  expect(shownValue(orvoBotVault.snapshots.get())).toEqual([item('a'), card]);
});

test('an empty wallet is read again when the window gets the focus; one with a card isn’t', async () => {
  const card = { id: 'card', name: 'Card', isDefault: true, kind: 'card' } as const;
  const listVirtualCardPaymentMethods = vi
    .fn()
    .mockResolvedValueOnce({ status: 'ok', paymentMethods: [], unavailableCount: 0 })
    .mockResolvedValue({ status: 'ok', paymentMethods: [card], unavailableCount: 0 });
  const methods = createLinkPaymentMethods({
    source: { listVirtualCardPaymentMethods },
    reports: { reportClientFailure() {} },
    clock: realClock,
  });
  await methods.load();
  methods.noteEveryFocus();
  await vi.waitFor(() =>
    expect(methods.snapshots.get()).toMatchObject({ value: { paymentMethods: [card] } }),
  );
  methods.noteEveryFocus();
  expect(listVirtualCardPaymentMethods).toHaveBeenCalledTimes(2);
});

test('the default payment method is shown as stored, even if the answer to a change is lost', async () => {
  const host = createTestHost();
  let method: object = { kind: 'stripe_link' };
  let isLost = false;
  const cards = [item('card')];
  Object.assign(host.handlers, {
    listOrvoBotVaultCredentials: () => [...cards],
    getOrvoBotDefaultPaymentMethod: () => method,
    setOrvoBotDefaultPaymentMethod(given: { method: object }) {
      if (isLost) ({ method } = given);
      throw new Error('no answer');
    },
  });
  const { defaultPayment, load, snapshots } = (await openTestClient(host, realClock)).client.orvoBotVault;
  await Promise.all([defaultPayment.load(), load()]);
  // Another computer removes the card.
  cards.length = 0;
  await expect(defaultPayment.set({ kind: 'vault_card', credentialId: 'card' })).rejects.toThrow();
  await vi.waitFor(() => expect(shownValue(snapshots.get())).toEqual([]));
  isLost = true;
  await defaultPayment.set({ kind: 'shop_pay' });
  expect(defaultPayment.snapshots.get()).toMatchObject({ value: { kind: 'shop_pay' } });
});

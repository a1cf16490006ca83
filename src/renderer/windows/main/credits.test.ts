import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { startLocalCloud, type LocalCloud } from '../../../local-cloud/startLocalCloud.ts';
import { openTestApp, type TestApp } from '../../../local-cloud/testing/testApp.ts';
import { UsageBillingMethods } from '../../../proto/duzaziru/v1/usage_billing_pb.js';
import { createClient } from '../../client/root/createClient.ts';
import { createTestHost, type TestHost } from '../../client/testing/testHost.ts';
import { assembleDesktopClient } from '../../client/transport/desktopClient.ts';
import { commerceRuntime } from '../../commerce-kit/commerceRuntime.ts';
import { moneyFromUnits } from '../../commerce-kit/money.ts';

const EDGE = 'https://billing.example.test';
const TOP_UP = 'TopUpOrGetExistingPendingChange';
const order = (dollars: number) => ({
  amount: moneyFromUnits(dollars, 'USD'),
  paymentMethodId: 'card-novapay',
});

let cloud: LocalCloud;
beforeAll(async () => {
  cloud = await startLocalCloud();
});
afterAll(() => cloud.stop());
/** The network between the page and the partner. `failsAfter` names a call that arrives but whose answer is lost. */
const network = { isDown: false, failsAfter: '' };
beforeEach(() => {
  Object.assign(network, { isDown: false, failsAfter: '' });
  const { fetch } = globalThis;
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    const url = input instanceof Request ? input.url : input.toString();
    if (!url.startsWith(EDGE)) return fetch(input, init);
    if (network.isDown) throw new TypeError('no network');
    const answer = await fetch(url.replace(EDGE, cloud.addresses.backend), init);
    network.isDown = network.failsAfter !== '' && url.endsWith(network.failsAfter);
    if (network.isDown) throw new TypeError('no network');
    return answer;
  });
});

let people = 0;
/** A computer with two accounts, each with a wallet of its own. */
async function openComputer() {
  const clock = createManualClock();
  const apps: Record<string, TestApp> = {};
  for (const slot of ['ada', 'bob'])
    apps[slot] = await openTestApp(cloud, { email: `${slot}-${++people}@example.test` });
  const host = createTestHost();
  const slotNow = async () => ((await host.handlers.getMivrenAuthStatus!({})) as { authId: string }).authId;
  const billing = (slot: string) => apps[slot]!.client('DashboardService', UsageBillingMethods);
  host.handlers.getMivrenPrepaidSettings = () => null;
  host.handlers.mintQuavCommerceBearer = async () => {
    const slot = await slotNow();
    const { result } = await billing(slot).getQuavCommerceBearerToken({ purpose: 1 });
    if (result.case !== 'credential') throw new Error('no pass');
    const expiresAtMs = clock.now() + Number(result.value.expiresInSeconds) * 1000;
    const credential = { token: result.value.token, edgeBaseUrl: EDGE, expiresAtMs };
    return { ok: true, credential: { ...credential, wallet: { kind: 'personal' }, accountScope: slot } };
  };
  return {
    clock,
    host,
    start: () => openWindow(host, clock),
    balance: async (slot = 'ada') => Number((await billing(slot).getUserPrepaidBilling({})).availableCents),
  };
}

async function openWindow(host: TestHost, clock: ReturnType<typeof createManualClock>) {
  const { client, dispose } = createClient({
    desktop: assembleDesktopClient(host.bridge),
    ports: host.bridge.ports,
    clock,
    loadCommerceRuntime: async () => commerceRuntime,
  });
  onTestFinished(dispose);
  await vi.waitUntil(() => client.boot.get().status === 'ready', { interval: 1 });
  const openWallet = async () => {
    const state = await client.unifiedBilling.openPrepaidClient();
    if (state.status !== 'ready') throw new Error(`The wallet is ${JSON.stringify(state)}`);
    return state.client;
  };
  return { client, dispose, openWallet, notice: client.unifiedBilling.notice };
}

test('a purchase adds its amount once, however often the button is pressed', async () => {
  const { start, balance } = await openComputer();
  const { client, openWallet } = await start();
  const wallet = await openWallet();
  const outcomes = await Promise.all([wallet.submit(order(25)), wallet.submit(order(25))]);
  expect(outcomes.map((one) => one.kind === 'top-up' && one.outcome.kind)).toEqual([
    'succeeded',
    'succeeded',
  ]);
  expect(await balance()).toBe(1840 + 2500);
  // Rows that show the balance are updated without reading it again.
  await vi.waitFor(() =>
    expect(client.unifiedCredits.snapshots.get()).toMatchObject({
      status: 'ready',
      value: { balance: { unitMicros: 43_400_000 }, paymentMethods: [{ last4: '4242' }, { last4: '0127' }] },
    }),
  );
  expect(await wallet.submit({ ...order(10), paymentMethodId: 'card-meridian' })).toMatchObject({
    outcome: { kind: 'failed', code: 'CHARGE_FAILED' },
  });
  expect(await wallet.submit(order(10))).toMatchObject({ outcome: { kind: 'succeeded' } });
  expect(await balance()).toBe(1840 + 2500 + 1000);
});

test('a charge whose answer is lost is found in the history', async () => {
  const { start, balance } = await openComputer();
  const wallet = await (await start()).openWallet();
  await cloud.control.setFault({ call: TOP_UP, times: 1, does: { kind: 'lose-reply' } });
  expect(await wallet.submit(order(25))).toMatchObject({ outcome: { kind: 'succeeded' } });
  expect(await balance()).toBe(1840 + 2500);
});

test('while a charge is not confirmed, neither a second press nor a restart charges again', async () => {
  const { start, balance } = await openComputer();
  const first = await start();
  const wallet = await first.openWallet();
  network.failsAfter = TOP_UP;
  expect(await wallet.submit(order(25))).toMatchObject({ outcome: { kind: 'processing' } });
  await expect(wallet.submit(order(25))).rejects.toMatchObject({ code: 'TRANSPORT_FAILURE' });
  first.dispose();
  network.isDown = false;

  const { notice } = await start();
  await vi.waitFor(() =>
    expect(notice.get()).toMatchObject({ kind: 'credits-purchased', amount: order(25).amount }),
  );
  expect(await balance()).toBe(1840 + 2500);
});

test('buying another amount also reports what became of the previous purchase', async () => {
  const { start, balance } = await openComputer();
  const { notice, openWallet } = await start();
  const wallet = await openWallet();
  network.failsAfter = TOP_UP;
  expect(await wallet.submit(order(25))).toMatchObject({ outcome: { kind: 'processing' } });
  Object.assign(network, { isDown: false, failsAfter: '' });
  expect(await wallet.submit(order(50))).toMatchObject({ outcome: { kind: 'succeeded' } });
  expect(notice.get()).toMatchObject({ kind: 'credits-purchased', amount: order(25).amount });
  expect(await balance()).toBe(1840 + 2500 + 5000);
});

test('a charge interrupted by quitting the app is reported at the next start', async () => {
  const { host, clock, start, balance } = await openComputer();
  const first = await start();
  const wallet = await first.openWallet();
  await cloud.control.setFault({ call: TOP_UP, times: 1, does: { kind: 'hold-reply' } });
  onTestFinished(() => cloud.control.clearFaults());
  void wallet.submit(order(25)).catch(() => {});
  await vi.waitFor(async () => expect(await balance()).toBe(1840 + 2500));
  first.dispose();
  await clock.advance(3_600_000);
  const { client, notice } = await start();
  // The window gets the focus while open purchases are still being checked.
  host.emit('window-focus', null);
  await vi.waitFor(() => expect(client.unifiedCredits.snapshots.get()).toMatchObject({ status: 'ready' }));
  await new Promise((done) => setTimeout(done, 50));
  expect(notice.get()).toMatchObject({ kind: 'credits-purchased', amount: order(25).amount });
});

test('a charge that never arrived blocks the next one until it is reported as failed', async () => {
  const { start, balance, clock } = await openComputer();
  const { notice, openWallet } = await start();
  const wallet = await openWallet();
  await cloud.control.setFault({ call: TOP_UP, times: 1, does: { kind: 'answer', status: 503 } });
  expect(await wallet.submit(order(25))).toMatchObject({ outcome: { kind: 'processing' } });
  expect(await wallet.submit(order(50))).toMatchObject({
    outcome: { kind: 'processing', amount: order(25).amount },
  });
  expect(await balance()).toBe(1840);
  await vi.waitFor(async () => {
    await clock.advance(60_000);
    expect(notice.get()).toMatchObject({ kind: 'purchase-failed', amount: order(25).amount });
  });
  expect(await wallet.submit(order(50))).toMatchObject({ outcome: { kind: 'succeeded' } });
  expect(await balance()).toBe(1840 + 5000);
});

test('two windows that buy at the same moment charge once', async () => {
  const { host, start, balance } = await openComputer();
  const wallets = [await (await start()).openWallet(), await (await start()).openWallet()];
  const listKeys = host.handlers.listClientPersistenceKeys!;
  // Neither window sees the purchase that the other one notes.
  host.handlers.listClientPersistenceKeys = async (args) => {
    const keys = listKeys(args);
    await new Promise((done) => setTimeout(done, 50));
    return keys;
  };
  const outcomes = await Promise.all(wallets.map((wallet) => wallet.submit(order(25))));
  const kinds = outcomes.map((one) => one.kind === 'top-up' && one.outcome.kind);
  expect(new Set(kinds)).toEqual(new Set(['succeeded', 'processing']));
  expect(await balance()).toBe(1840 + 2500);
});

test('a dialog left open while switching accounts can’t buy for either account', async () => {
  const { host, start, balance } = await openComputer();
  const { client, openWallet } = await start();
  const adas = await openWallet();
  host.signIn('bob');
  await vi.waitFor(() => expect(client.accountSlot.get()).toBe('bob'));
  await expect(adas.submit(order(25))).rejects.toMatchObject({ detail: 'account_changed' });
  const bobs = await openWallet();
  expect(await bobs.submit(order(10))).toMatchObject({ outcome: { kind: 'succeeded' } });
  expect([await balance('ada'), await balance('bob')]).toEqual([1840, 1840 + 1000]);

  const mint = vi.spyOn(host.handlers, 'mintQuavCommerceBearer');
  host.signIn(null);
  await vi.waitUntil(() => client.accountSlot.get() === null);
  expect(await client.unifiedBilling.openPrepaidClient()).toMatchObject({ refusal: 'signed-out' });
  expect(mint).not.toHaveBeenCalled();
});

const cardToken = 'good/one';
const cardRequest = { paymentMethodId: cardToken, idempotencyKey: 'first', makeDefault: true };

test('a card whose answer was lost is saved once, can pay, and can be removed', async () => {
  const wallet = await (await (await openComputer()).start()).openWallet();
  const cards = wallet.paymentMethods!;
  await cloud.control.setFault({ call: 'AttachPaymentMethod', times: 1, does: { kind: 'lose-reply' } });
  await expect(cards.attachPaymentMethod(cardRequest)).rejects.toMatchObject({ code: 'TRANSPORT_FAILURE' });
  const answer = await cards.attachPaymentMethod(cardRequest);
  const listed = await cards.listPaymentMethods();
  expect(listed).toMatchObject([{ last4: '5100', isDefault: true }, { last4: '4242' }, { last4: '0127' }]);
  const { paymentMethodId } = listed[0]!;
  expect(answer).toEqual({ kind: 'attached', paymentMethodId });
  expect(await wallet.submit({ ...order(25), paymentMethodId })).toMatchObject({
    outcome: { kind: 'succeeded' },
  });

  await cards.setDefaultPaymentMethod({ paymentMethodId: listed[2]!.paymentMethodId });
  await cards.removePaymentMethod({ paymentMethodId });
  expect(await cards.listPaymentMethods()).toMatchObject([{ last4: '0127' }, { last4: '4242' }]);
  await expect(
    cards.attachPaymentMethod({ paymentMethodId: 'no-funds/one', idempotencyKey: 'second' }),
  ).rejects.toMatchObject({ declineReason: 'INSUFFICIENT_FUNDS' });
});

test('a card entered while switching accounts isn’t saved for either account', async () => {
  const { host, start } = await openComputer();
  const { client, openWallet } = await start();
  const { paymentMethods: adas } = await openWallet();
  host.signIn('bob');
  await vi.waitFor(() => expect(client.accountSlot.get()).toBe('bob'));
  await expect(adas!.attachPaymentMethod(cardRequest)).rejects.toMatchObject({ detail: 'account_changed' });
  expect(await (await openWallet()).paymentMethods!.listPaymentMethods()).toHaveLength(2);
});

test('an access token that expires early is replaced, and a refusal is shown only when the wallet is opened', async () => {
  const { start } = await openComputer();
  const { client, notice, openWallet } = await start();
  const wallet = await openWallet();
  await cloud.control.setFault({ call: TOP_UP, times: 1, does: { kind: 'answer', status: 401 } });
  expect(await wallet.submit(order(25))).toMatchObject({ outcome: { kind: 'succeeded' } });

  const other = await openComputer();
  other.host.handlers.mintQuavCommerceBearer = () => ({ ok: false, refusal: 'not-linked', detail: null });
  const { client: refused, notice: said } = await other.start();
  await refused.unifiedCredits.refresh();
  expect(refused.unifiedCredits.snapshots.get()).toMatchObject({ status: 'unavailable' });
  expect(said.get()).toBeNull();
  await refused.unifiedBilling.openPrepaidClient();
  expect(said.get()).toMatchObject({ kind: 'unavailable', refusal: 'not-linked' });
  expect(notice.get()).toBeNull();
  expect(client.unifiedBilling.prepaidClient.get().status).toBe('ready');
});

test('a payment made in the browser is reported on return, and an abandoned checkout page isn’t', async () => {
  const { host, start } = await openComputer();
  await cloud.control.setHabits({ wallet: { isPaidOnPage: true } });
  onTestFinished(() => cloud.control.setHabits({ wallet: {} }));
  const { notice, openWallet, dispose } = await start();
  const wallet = await openWallet();
  await wallet.fetchWallet();
  const openCheckout = () => wallet.startInlineTopUp(order(50).amount, { returnUrl: 'https://example.test' });
  await openCheckout();
  const { url } = await openCheckout();
  const { origin, pathname, hash } = new URL(url);
  await fetch(origin + pathname, { method: 'POST', body: new URLSearchParams(hash.slice(1)) });
  await vi.waitFor(() => {
    host.emit('window-focus', null);
    expect(notice.get()).toMatchObject({ kind: 'credits-purchased', amount: order(50).amount });
  });
  await vi.waitFor(() => expect(host.stored.keys().filter(isOpenPurchase).toArray()).toHaveLength(1));
  dispose();

  const { client, notice: later } = await start();
  // By now, it has checked the open purchases.
  await vi.waitFor(() => expect(client.unifiedCredits.snapshots.get()).toMatchObject({ status: 'ready' }));
  expect(later.get()).toBeNull();
});

const isOpenPurchase = (key: string) => key.includes('/open-purchases/');

test('a purchase left unfinished by another window is reported in this one', async () => {
  const { host, start } = await openComputer();
  const { notice } = await start();
  const other = await start();
  const wallet = await other.openWallet();
  network.failsAfter = TOP_UP;
  expect(await wallet.submit(order(25))).toMatchObject({ outcome: { kind: 'processing' } });
  other.dispose();
  network.isDown = false;
  await vi.waitFor(() => {
    host.emit('window-focus', null);
    expect(notice.get()).toMatchObject({ kind: 'credits-purchased', amount: order(25).amount });
  });
});

test('the monthly limit is shown as stored, even if the answer to a change was lost', async () => {
  const { host, start } = await openComputer();
  let hardLimit = { hardLimit: 20, noUsageBasedAllowed: false };
  let isAnswerLost = false;
  const prepaid = { eligible: true, spentThisMonthCents: 0, autoTopUp: null };
  host.handlers.getMivrenPrepaidSettings = () => ({ prepaid, hardLimit });
  host.handlers.setMivrenPrepaidHardLimit = ({ fields }) => {
    // The team allows no more than 60.
    hardLimit = { ...hardLimit, hardLimit: Math.min((fields as typeof hardLimit).hardLimit, 60) };
    return isAnswerLost ? { kind: 'refused', code: 'UNAVAILABLE' } : { kind: 'ok', hardLimit };
  };
  const wallet = await (await start()).openWallet();
  const limit = async () => (await wallet.fetchWallet()).monthlySpendLimit;
  expect(await limit()).toEqual(order(20).amount);
  expect(await wallet.setMonthlySpendLimit(order(100).amount)).toEqual(order(60).amount);
  expect(await limit()).toEqual(order(60).amount);
  isAnswerLost = true;
  expect(await wallet.setMonthlySpendLimit(order(30).amount)).toEqual(order(30).amount);
  expect(await limit()).toEqual(order(30).amount);
});

test('without a rule in the backend, the partner’s own rule is changed, and all rows show it', async () => {
  const { client, openWallet } = await (await openComputer()).start();
  const wallet = await openWallet();
  await client.unifiedCredits.refresh();
  const rule = {
    enabled: true,
    threshold: order(5).amount,
    amount: order(25).amount,
    monthlyCap: order(100).amount,
  };
  for (const autoTopUp of [rule, { ...rule, enabled: false }]) {
    await wallet.setAutoTopUpRule(autoTopUp);
    await vi.waitFor(() =>
      expect(client.unifiedCredits.snapshots.get()).toMatchObject({ status: 'ready', value: { autoTopUp } }),
    );
  }
});

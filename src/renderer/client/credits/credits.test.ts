import { expect, test, vi } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import { vettedBillingLink } from './billingLinks.ts';
import { matchTopUpPurchase } from './matchTopUpPurchase.ts';
import type { PrepaidClient, WalletHistoryItem } from './prepaid.ts';
import { createTeamReading } from './teamReading.ts';
import { readUnifiedCreditsWallet } from './unifiedCredits.ts';

const amount = { currencyCode: 'USD', unitMicros: 25_000_000 };
const purchase = (id: string, status: WalletHistoryItem['status'], changes = {}): WalletHistoryItem => ({
  id,
  kind: 'purchase',
  amount,
  createdAt: 100,
  ...(status && { status }),
  ...changes,
});

test.each([
  ['one that went through', [purchase('a', 'failed'), purchase('b', 'succeeded')], 'succeeded'],
  ['a failed one, while another is pending', [purchase('a', 'failed'), purchase('b', 'pending')], 'pending'],
  ['a failed one', [purchase('a', 'failed')], 'failed'],
  ['one that was there before', [purchase('known', 'succeeded')], 'pending'],
  ['one that is somebody else’s', [purchase('claimed', 'succeeded')], 'pending'],
  ['another amount', [purchase('a', 'succeeded', { amount: { ...amount, unitMicros: 1 } })], 'pending'],
  ['usage', [purchase('a', 'succeeded', { kind: 'usage' })], 'pending'],
  ['one from before', [purchase('a', 'succeeded', { createdAt: 10 })], 'pending'],
  ['one without a time', [purchase('a', 'succeeded', { createdAt: 0 })], 'succeeded'],
])('a top-up is “$2” by a history with %s', (_, history, kind) => {
  const query = { amount, knownIds: ['known'], claimedIds: new Set(['claimed']), createdAfter: 50 };
  expect(matchTopUpPurchase({ history }, query).kind).toBe(kind);
});

test.each([
  ['https://www.mivren.example/invoice/1', true, true],
  ['https://pay.zell.example/x', true, true],
  ['http://127.0.0.1:4000/credits/checkout#token=1', true, false],
  ['http://www.mivren.example/invoice/1', false, false],
  ['https://user@www.mivren.example/', false, false],
  ['https://evilmivren.example/', false, false],
  ['javascript:alert(1)', false, false],
])('%s: opened in development %s, in production %s', (link, isDevOpened, isOpened) => {
  expect(vettedBillingLink(link, { isDev: true }) !== null).toBe(isDevOpened);
  expect(vettedBillingLink(link, { isDev: false }) !== null).toBe(isOpened);
});

test('a team’s use is read when it is asked for, and no other team shows it', async () => {
  const clock = createManualClock();
  const read = vi.fn(async (teamId: number) => ({ spentCents: teamId * 100 }));
  const usage = createTeamReading(
    { clock, reports: { reportClientFailure() {} } as never },
    { operation: 'x', read },
  );
  const stop = usage.snapshotsFor(7).subscribe(() => {});
  usage.connect();
  await vi.waitFor(() => expect(usage.snapshotsFor(7).get()).toMatchObject({ value: { spentCents: 700 } }));
  expect(usage.snapshotsFor(8).get()).toEqual({ status: 'loading' });
  usage.load(7);
  expect(read).toHaveBeenCalledTimes(1);
  await clock.advance(300_000);
  usage.load(7);
  usage.load(8);
  await vi.waitFor(() => expect(usage.snapshotsFor(8).get()).toMatchObject({ value: { spentCents: 800 } }));
  expect(usage.snapshotsFor(7).get()).toEqual({ status: 'loading' });
  expect(read.mock.calls).toEqual([[7], [7], [8]]);
  stop();
});

const walletThatSays = (code: string) => ({
  status: 'ready' as const,
  client: {
    invalidateWallet: async () => {},
    fetchWallet: () => Promise.reject(Object.assign(new Error(code), { code })),
  } as unknown as PrepaidClient,
});
test.each([
  ['an account without one', { status: 'refused', refusal: 'not-linked' } as const, failureCodes.unavailable],
  ['no pass just now', { status: 'refused', refusal: 'failed' } as const, failureCodes.creditsFailed],
  ['a lost network', walletThatSays('TRANSPORT_FAILURE'), failureCodes.creditsFailed],
  ['one that others look after', walletThatSays('PERMISSION_DENIED'), failureCodes.creditsRefused],
])('a wallet that can’t be read: %s', async (_, state, code) => {
  const reading = readUnifiedCreditsWallet({ openPrepaidClient: async () => state });
  await expect(reading).rejects.toMatchObject({ failure: { code } });
});

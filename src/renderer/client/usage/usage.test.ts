import { expect, test, vi } from 'vitest';
import type { AccountUsageSummary, BankedResetAnswer } from '../../../contracts/host/usage.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { texts } from '../../platform/messages/activeCatalog.ts';
import { openTestClient } from '../testing/testClient.ts';
import { createTestHost } from '../testing/testHost.ts';
import { bankedResetReadyText } from './bankedResetTexts.ts';
import { usageBreakdownKey } from './usageModule.ts';
import { parseCachedUsageReading, parseUsageReading } from './weeklyUsage.ts';

const reading = { percentUsed: 64, nextResetMs: null, hasNonZeroIncludedLimit: true, onDemand: null };

test.each([
  [{ percentUsed: 250 }, true],
  [{ percentUsed: -1 }, false],
  [{ percentUsed: Number.NaN }, false],
  [{ nextResetMs: undefined }, false],
  [{ onDemand: undefined }, false],
  [{ onDemand: { usedCents: 1 } }, false],
  [{ isTeamSeat: 'yes' }, false],
])('a weekly usage reading with %j is accepted: %s', (change, isGood) => {
  const value = { ...reading, ...change };
  expect(parseUsageReading(value)).toEqual(isGood ? value : null);
  const kept = {
    kind: 'present',
    selectedTeamId: null,
    expiresAtMs: 1,
    reading: { usage: value, readAtMs: 0 },
  };
  expect(parseCachedUsageReading(kept)).toEqual(isGood ? kept : null);
});

const summary = (currentPeriodStartMs: number, tambUsagePercent = 0) =>
  ({
    currentPeriodStartMs,
    tambUsagePercent,
    availableBankedResetCount: 2,
    spendLimit: { kind: 'none' },
  }) as AccountUsageSummary;

async function openUsage() {
  const host = createTestHost();
  let periodStartMs = 100;
  host.handlers.getMivrenUsageSummary = () => summary(periodStartMs);
  host.handlers.getMivrenWeeklyUsage = vi.fn(() => reading);
  const { client, clock } = await openTestClient(host, createManualClock());
  await client.usageSummary.load();
  return {
    host,
    client,
    clock,
    beginPeriod(atMs: number) {
      periodStartMs = atMs;
    },
  };
}

test('asking twice at once uses one saved reset; the next request is for the new period', async () => {
  const { host, client, beginPeriod } = await openUsage();
  const answer = Promise.withResolvers<BankedResetAnswer>();
  const redeem = vi.fn<(args: unknown) => Promise<BankedResetAnswer>>(() => answer.promise);
  host.handlers.redeemMivrenBankedReset = redeem;
  const uses = [client.bankedResets.redeem(), client.bankedResets.redeem()];
  beginPeriod(200);
  answer.resolve({ ok: true });
  await Promise.all(uses);
  expect(client.bankedResets.state.get()).toEqual({ isPending: false, outcome: { kind: 'used' } });
  expect(redeem).toHaveBeenCalledTimes(1);
  await client.bankedResets.redeem();
  expect(redeem.mock.calls.map(([args]) => args)).toEqual([
    { expectedCurrentPeriodStartMs: 100 },
    { expectedCurrentPeriodStartMs: 200 },
  ]);
});

test('a reset whose answer was lost counts as used, so that nobody spends another one', async () => {
  const { host, client, beginPeriod } = await openUsage();
  host.handlers.redeemMivrenBankedReset = () => ({ ok: false, refusal: { kind: 'failed' } });
  await client.bankedResets.redeem();
  expect(client.bankedResets.state.get().outcome).toMatchObject({ kind: 'refused' });
  beginPeriod(200);
  await client.bankedResets.redeem();
  expect(client.bankedResets.state.get().outcome).toEqual({ kind: 'used' });
});

test('a used reset is announced until some of the new period has been used', async () => {
  const { host, client, beginPeriod } = await openUsage();
  host.handlers.redeemMivrenBankedReset = () => ({ ok: true });
  beginPeriod(200);
  await client.bankedResets.redeem();
  const outcomeAt = async (percent: number) => {
    host.handlers.getMivrenUsageSummary = () => summary(200, percent);
    await client.usageSummary.refresh();
    return client.bankedResets.state.get().outcome;
  };
  expect(await outcomeAt(0.2)).toEqual({ kind: 'used' });
  expect(await outcomeAt(3)).toBeNull();
});

test('the reason for a failed reset is dropped in the next period', async () => {
  const { host, client, beginPeriod } = await openUsage();
  host.handlers.redeemMivrenBankedReset = () => ({ ok: false, refusal: { kind: 'failed' } });
  await client.bankedResets.redeem();
  await client.usageSummary.refresh();
  expect(client.bankedResets.state.get().outcome).toMatchObject({ kind: 'refused' });
  beginPeriod(200);
  await client.usageSummary.refresh();
  expect(client.bankedResets.state.get().outcome).toBeNull();
});

test('a usage chart on the screen is read again when the user switches teams', async () => {
  const { host, client } = await openUsage();
  const read = vi.fn(() => ({ days: [] }));
  host.handlers.getMivrenUsageBreakdown = read;
  const key = usageBreakdownKey(null);
  client.usageBreakdown.refresh(key);
  const stop = client.usageBreakdown.snapshotsFor(key).subscribe(() => {});
  await vi.waitFor(() => expect(client.usageBreakdown.snapshotsFor(key).get().status).toBe('ready'));
  expect(read).toHaveBeenCalledTimes(1);
  host.emit('mivren-team-changed', { selectedTeamId: 7, fallback: null, kept: false });
  await vi.waitFor(() => expect(read).toHaveBeenCalledTimes(2));
  stop();
});

test('weekly usage is read again after the week ends, even if the computer was asleep then', async () => {
  const { host, client, clock } = await openUsage();
  const read = vi.fn(() => ({ ...reading, nextResetMs: clock.now() + 36_000_000 }));
  host.handlers.getMivrenWeeklyUsage = read;
  await client.weeklyUsage.refresh();
  read.mockClear();
  await clock.advance(3_599_000);
  expect(read).not.toHaveBeenCalled();
  clock.setNow(clock.now() + 36_000_000);
  await clock.advance(120_000);
  expect(read).toHaveBeenCalledTimes(1);
});

test('the limit that was stored is shown, not the one that was asked for', async () => {
  const { host, client } = await openUsage();
  const stored = { kind: 'limited', dollars: 40 } as const;
  host.handlers.setMivrenSpendLimit = () => stored;
  host.handlers.getMivrenUsageSummary = () => new Promise(() => {});
  await client.usageSummary.setSpendLimit({ kind: 'limited', dollars: 75 });
  expect(client.usageSummary.snapshots.get()).toMatchObject({ value: { spendLimit: stored } });

  // No answer comes. One of the two limits was stored.
  host.handlers.setMivrenSpendLimit = () => Promise.reject(new Error('gone'));
  host.handlers.getMivrenUsageSummary = () => ({ ...summary(100), spendLimit: { kind: 'unlimited' } });
  await expect(client.usageSummary.setSpendLimit(stored)).rejects.toThrow('gone');
  await client.usageSummary.setSpendLimit({ kind: 'unlimited' });
  expect(client.usageSummary.snapshots.get()).toMatchObject({ value: { spendLimit: { kind: 'unlimited' } } });
});

test('weekly usage is kept across restarts for five minutes, and never shown for another team', async () => {
  const { host, client } = await openUsage();
  await client.weeklyUsage.refresh();
  await vi.waitUntil(() => [...host.stored.keys()].some((key) => key.includes('weekly-usage')));

  const open = async (afterMs: number, selectedTeamId: number | null) => {
    const read = vi.fn(() => new Promise(() => {}));
    host.handlers.getMivrenWeeklyUsage = read;
    host.handlers.getMivrenSelectedTeam = () => ({ selectedTeamId, fallback: null });
    const clock = createManualClock();
    await clock.advance(afterMs);
    const next = await openTestClient(host, clock);
    await clock.advance(0);
    return next.client.weeklyUsage.snapshots.get();
  };
  expect(await open(299_000, null)).toEqual({ status: 'ready', value: reading });
  expect(await open(301_000, null)).toEqual({ status: 'loading' });
  expect(await open(0, 7)).toEqual({ status: 'loading' });
});

test.each([
  [null, /0%$/],
  [0, /still happens today\.$/],
  [1, /in 1 day\.$/],
  [3, /in 3 days\.$/],
])('the text for a banked reset, %s days before the regular one', (daysUntilReset, ending) => {
  expect(bankedResetReadyText(texts.get(), { daysUntilReset, expiresAtMs: null })).toMatch(ending);
});

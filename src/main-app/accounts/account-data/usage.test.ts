import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import { Code, ConnectError } from '@connectrpc/connect';
import { expect, test } from 'vitest';
import {
  type GetDailySpendByCategoryRequest,
  OrvoBotUsageSource as Source,
  SpendType,
} from '../../../proto/duzaziru/v1/usage_billing_pb.js';
import { fetchEnterpriseUsage } from './enterpriseUsage.ts';
import { scriptedBackend } from './testing/scriptedBackend.ts';
import { fetchUsageBreakdown } from './usageBreakdown.ts';
import { fetchUsageSummary } from './usageSummary.ts';
import { fetchWeeklyUsage } from './weeklyUsage.ts';

const unavailable = () => {
  throw new ConnectError('down', Code.Unavailable);
};

const onDemand = { usedCents: 250n, limitCents: 1000n };
const reading = {
  percentUsed: 40,
  nextResetMs: 9000,
  hasNonZeroIncludedLimit: true,
  isTeamSeat: false,
  onDemand: { usedCents: 250, limitCents: 1000 },
  readForTeamId: 7,
};
const status = {
  usagePercent: 40,
  hasNonZeroIncludedLimit: true,
  nextResetTimestampUtc: timestampFromMs(9000),
};

test.each([
  ['as the backend tells it', {}, { onDemand }, reading],
  ['a negative percent counts as 0', { usagePercent: -3 }, { onDemand }, { ...reading, percentUsed: 0 }],
  [
    'without a next reset',
    { nextResetTimestampUtc: timestampFromMs(0) },
    { onDemand },
    { ...reading, nextResetMs: null },
  ],
  [
    'unlimited spending has no measure',
    {},
    { onDemand: { usedCents: 250n } },
    { ...reading, onDemand: null },
  ],
  ['none for a pooled allowance', { usesPooledEnterpriseAllowance: true }, {}, null],
  ['none without a percent', { usagePercent: undefined }, {}, null],
  ['none for a percent that is no number', { usagePercent: Number.NaN }, {}, null],
])('weekly usage: %s', async (_, changes, period, expected) => {
  const access = scriptedBackend(
    { getTambUsageStatus: () => ({ ...status, ...changes }), getCurrentPeriodUsage: () => period },
    { teamId: 7 },
  );
  expect(await fetchWeeklyUsage(access)).toEqual(expected);
});

test('weekly usage can be read without the current period, but not without the usage status', async () => {
  const answers = { getTambUsageStatus: () => status, getCurrentPeriodUsage: unavailable };
  expect(await fetchWeeklyUsage(scriptedBackend(answers))).toEqual({
    ...reading,
    onDemand: null,
    readForTeamId: null,
  });
  await expect(
    fetchWeeklyUsage(scriptedBackend({ ...answers, getTambUsageStatus: unavailable })),
  ).rejects.toMatchObject({ code: Code.Unavailable });
});

test('the summary says what is known, and leaves out the rest', async () => {
  const url = 'https://www.example.test/plans';
  const offers = [
    { label: 'Get more', kind: ' upgrade ', action: { case: 'url', value: url } },
    { label: 'Run it', action: { case: 'url', value: 'file:///bin/sh' } },
  ] as const;
  const answers = {
    getTambUsageStatus: () => ({
      ...status,
      isUnified: true,
      mivrenPlanName: 'Plus',
      upgradeRecommendations: [...offers],
      unifiedPlanMigration: { url },
      unifyPendingMerge: { state: 'delayed' },
      availableBankedResetCount: 2n,
    }),
    getCurrentPeriodUsage: () => {
      throw new ConnectError('no such period', Code.InvalidArgument);
    },
    getTeams: () => ({ teams: [{ id: 3, isEnterprise: true }] }),
    getHardLimit: () => ({ hardLimit: 50 }),
    listTambBankedResets: () => ({ resets: [{ expiresAtMs: 9n }, { expiresAtMs: 5n }, {}] }),
  };
  const full = {
    isEnterprise: true,
    enterpriseTeamId: null,
    tambUsagePercent: 40,
    tambUsageResetTimestampMs: 9000,
    hasAvailableUsage: false,
    hasNonZeroIncludedLimit: true,
    onDemand: null,
    onDemandSettings: null,
    spendLimit: { kind: 'limited', dollars: 50 },
    mivrenPlanName: 'Plus',
    unifiedPlanName: 'Plus',
    isUnified: true,
    unifyPendingMerge: { state: 'delayed' },
    upgradeCtas: [
      {
        label: 'Get more',
        disabled: false,
        kind: 'upgrade',
        supportingText: null,
        action: { kind: 'open-url', url },
      },
    ],
    availableBankedResetCount: 2,
    bankedResetExpiriesMs: [5, 9],
  };
  expect(await fetchUsageSummary(scriptedBackend(answers))).toEqual(full);
  const { bankedResetExpiriesMs: _, ...partial } = full;
  const { availableBankedResetCount: __, ...plain } = partial;
  const less = { readBankedResetsSwitch: async () => false, includesEnterpriseUsage: false };
  expect(await fetchUsageSummary(scriptedBackend(answers, { teamId: 3 }), less)).toEqual({
    ...plain,
    enterpriseTeamId: null,
    spendLimit: expect.anything(),
  });
  const failing = { ...answers, getHardLimit: unavailable, listTambBankedResets: unavailable };
  expect(await fetchUsageSummary(scriptedBackend(failing, { teamId: 3 }))).toEqual({
    ...partial,
    enterpriseTeamId: 3,
    spendLimit: null,
  });
  await expect(
    fetchUsageSummary(scriptedBackend({ ...answers, getCurrentPeriodUsage: unavailable })),
  ).rejects.toMatchObject({ code: Code.Unavailable });
});

test('enterprise usage compares a cycle with the one before', async () => {
  const [start, end] = [Date.UTC(2026, 2, 31), Date.UTC(2026, 3, 30)];
  const asked: GetDailySpendByCategoryRequest[] = [];
  const answers = {
    getMe: () => ({ userId: 5 }),
    getMonthlyBillingCycle: () => ({ periodStartMs: BigInt(start), periodEndMs: BigInt(end) }),
    getAggregatedUsageEvents: () => ({ totalRequestCost: 0 }),
    getDailySpendByCategory(request: GetDailySpendByCategoryRequest) {
      asked.push(request);
      if (request.periodStartMs < start) return unavailable();
      return { dailySpend: [{ dayMs: BigInt(start), spendCents: 12n }], effectiveLimitCents: 0n };
    },
  };
  const spend = [{ dayMs: start, spendCents: 12 }];
  expect(await fetchEnterpriseUsage(scriptedBackend(answers), 3)).toEqual({
    periodStartMs: start,
    periodEndMs: end,
    currentOrvoBotDailySpend: spend,
    currentTotalDailySpend: spend,
    previousTotalDailySpend: null,
    spendingLimitCents: null,
    isRequestBasedPricing: true,
  });
  const previous = [Date.UTC(2026, 1, 28), Date.UTC(2026, 2, 30)].map(BigInt);
  expect(asked.map(({ periodStartMs, periodEndMs }) => [periodStartMs, periodEndMs])).toContainEqual(
    previous,
  );
  expect(asked.every((one) => one.spendType === SpendType.ON_DEMAND && one.userId === 5)).toBe(true);
});

test('the breakdown adds up each day, including usage without a Bot or from an unknown source', async () => {
  const [monday, tuesday] = [86_400_000n, 172_800_000n];
  const value = {
    periodStartMs: monday,
    bySource: [
      { dayMs: tuesday, source: Source.USER, ppm: 1 },
      { dayMs: monday, source: Source.USER, ppm: 2 },
      { dayMs: monday, source: Source.USER, ppm: 3 },
      { dayMs: monday, source: 99 as Source, ppm: 4 },
    ],
    byBot: [
      { dayMs: monday, botId: 'a', ppm: 5 },
      { dayMs: monday, ppm: 6 },
    ],
  };
  const answers = {
    getOrvoBotUsageBreakdown: () => ({ breakdown: { case: 'weeklyLimitPpm', value } as const }),
  };
  expect(await fetchUsageBreakdown(scriptedBackend(answers), null)).toMatchObject({
    unit: 'weekly_limit_ppm',
    days: [
      { dayMs: Number(monday), byFlow: { user: 5, other: 4 }, byBotId: { a: 5, 'other-bots': 6 } },
      { dayMs: Number(tuesday), byFlow: { user: 1 }, byBotId: {} },
    ],
  });
  const empty = scriptedBackend({ getOrvoBotUsageBreakdown: () => ({}) });
  await expect(fetchUsageBreakdown(empty, null)).rejects.toThrow('returned no breakdown');
});

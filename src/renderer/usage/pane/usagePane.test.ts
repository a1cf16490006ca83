import { expect, test } from 'vitest';
import type { AccountCta, AccountUsageSummary, EnterpriseUsage } from '../../../contracts/host/usage.ts';
import { DAY_MS } from '../../../foundation/timing/durations.ts';
import { failureCodes } from '../../client/transport/failureCodes.ts';
import { texts as activeTexts } from '../../platform/messages/activeCatalog.ts';
import {
  type BreakdownChartRecord,
  buildUsageBreakdownCharts,
  otherUsageNote,
  shareTexts,
} from './charts/breakdown.ts';
import { buildCumulativeSpendChart } from './charts/cumulativeSpend.ts';
import type { UsageBlock } from './model/blocks.ts';
import { buildCompactUsageModel, placeBillingLink } from './model/compactModel.ts';
import type { UsageFacts } from './model/facts.ts';
import { limitOf } from './model/limitDraft.ts';
import { enterpriseSpendLimitMeter } from './model/meters.ts';
import { usageSectionsOf } from './model/sections.ts';

const texts = activeTexts.get();
const billingUrl = 'https://www.example.test/billing';

const account: AccountUsageSummary = {
  isEnterprise: false,
  enterpriseTeamId: null,
  tambUsagePercent: 64,
  tambUsageResetTimestampMs: 3 * DAY_MS,
  hasAvailableUsage: true,
  hasNonZeroIncludedLimit: true,
  onDemand: { usedCents: 1280, limitCents: 5000, resetTimestampMs: null },
  onDemandSettings: null,
  spendLimit: null,
  isUnified: false,
  upgradeCtas: [],
};
const facts: UsageFacts = {
  summary: account,
  nowMs: 0,
  onDemandGateOn: true,
  resets: { isOffered: false, isReferralOffered: false, availableCount: 0, notice: null },
  credits: { status: 'empty' },
  suggestedPlan: null,
  spendingDashboardUrl: 'https://www.example.test/spending',
};
const offer = (label: string, changes: Partial<AccountCta> = {}): AccountCta => ({
  label,
  disabled: false,
  kind: null,
  supportingText: null,
  action: { kind: 'open-url', url: 'https://www.example.test/plans' },
  ...changes,
});
const blocksOf = (summary: Partial<AccountUsageSummary>, changes: Partial<UsageFacts> = {}) => {
  const state = {
    kind: 'ready',
    facts: { ...facts, ...changes, summary: { ...account, ...summary } },
  } as const;
  return usageSectionsOf(texts, state).sections.flatMap(({ blocks }) => blocks);
};
const find = <Kind extends UsageBlock['kind']>(blocks: readonly UsageBlock[], kind: Kind) =>
  blocks.find((block): block is Extract<UsageBlock, { kind: Kind }> => block.kind === kind);

const refused = {
  status: 'failed',
  failure: { code: failureCodes.creditsRefused, boundary: 'client', retry: null },
} as const;
const canEnable = { onDemandSettings: { enabled: false, limitCents: null } };

test.each<[string, Partial<AccountUsageSummary>, Partial<UsageFacts>, string[]]>([
  ['credits', { isUnified: true }, {}, ['credits']],
  ['credits that this user may not touch', { isUnified: true }, { credits: refused }, []],
  ['a limit of their own', { spendLimit: { kind: 'unlimited' } }, {}, ['on-demand-editor']],
  ['on-demand, not enabled', canEnable, {}, ['on-demand-enable']],
  ['on-demand, not enabled, without the gate', canEnable, { onDemandGateOn: false }, ['on-demand-meter']],
  ['nothing at all', { onDemand: null }, {}, []],
  ['a company', { enterpriseTeamId: 7, isUnified: true }, {}, []],
])('what is shown of further usage with %s', (_, summary, changes, expected) => {
  const kinds = blocksOf(summary, changes).map(({ kind }) => kind);
  expect(kinds.filter((kind) => kind === 'credits' || kind.startsWith('on-demand'))).toEqual(expected);
});

const dollars = (amount: number) => ({ currencyCode: 'USD', unitMicros: amount * 1_000_000 });
const walletWith = (monthlySpendLimit: number | null) => {
  const wallet = { balance: dollars(18), history: [{}], autoTopUp: null, monthlyUsage: dollars(30) };
  const value = { ...wallet, monthlySpendLimit: monthlySpendLimit && dollars(monthlySpendLimit) };
  return { credits: { status: 'ready', value } } as Partial<UsageFacts>;
};

test.each<[string, Partial<AccountUsageSummary>, RegExp | null, Partial<UsageFacts>?]>([
  ['with some left', { tambUsagePercent: 99.6 }, null],
  ['without further usage', { onDemand: null }, null],
  ['that goes on', {}, /draws from additional usage/],
  ['whose limit is spent too', { spendLimit: { kind: 'limited', dollars: 12 } }, /additional usage too/],
  ['that has no credits', { isUnified: true }, /Turn on credits/],
  ['that goes on on credits', { isUnified: true }, /with \$18 left/, walletWith(31)],
  ['whose credits wait for the next month', { isUnified: true }, /additional usage too/, walletWith(30)],
])('the hint for a week %s', (_, summary, hint, changes) => {
  const meter = find(blocksOf({ tambUsagePercent: 100, ...summary }, changes), 'usage-meter');
  if (hint) expect(meter?.keepGoing).toMatch(hint);
  else expect(meter?.keepGoing).toBeNull();
});

test('upgrade offers of the same kind stay separate, and only one uses the default text', () => {
  const upgradeCtas = [offer('A', { supportingText: 'More' }), offer('B'), offer('C', { kind: 'max' })];
  const blocks = blocksOf({ upgradeCtas }, { suggestedPlan: 'Max' });
  const head = find(blocks, 'plan');
  const offers = blocks.filter((block) => block.kind === 'offer');
  expect(
    [head, ...offers].map((block) => [block?.action?.key, block?.anchor, block?.action?.suggestedBy]),
  ).toEqual([
    ['https://www.example.test/plans', null, null],
    ['https://www.example.test/plans#1', null, null],
    ['https://www.example.test/plans#2', 'plan', 'Max'],
  ]);
  expect(head?.description).toBe('More');
  expect(offers.map(({ benefit }) => benefit)).toEqual(['More usage each week', 'C']);
});

test('there is no separate billing row if another button already opens the bills', () => {
  const billing = offer('Manage', { action: { kind: 'open-url', url: `${billingUrl}/` } });
  const summary = { ...account, isUnified: true, unifiedBillingUrl: billingUrl, upgradeCtas: [billing] };
  const blocks = blocksOf(summary);
  expect(find(blocks, 'billing')).toBeUndefined();
  expect(find(blocks, 'plan')?.aliasAnchors).toEqual(['billing']);
  const place = { canManageOnDemand: false, dashboardUrl: 'https://x.test/', creditsRefused: false };
  const model = buildCompactUsageModel(texts, summary, 0);
  expect(placeBillingLink(texts, model, summary, place)).toMatchObject({
    onDemandRow: 'credits',
    upgradeRows: [{ aliasAnchors: ['billing'] }],
    billing: null,
  });
  const elsewhere = { ...summary, upgradeCtas: [offer('Plans')] };
  expect(find(blocksOf(elsewhere), 'billing')?.url).toBe(billingUrl);
});

test.each([
  [null, 'Spend this billing cycle', '$90', null],
  [0, 'Spend this billing cycle', '$90', null],
  [12_000, 'Spend limit', '$30 left of $120', 75],
  [5_000, 'Spend limit', '$0 left of $50', 100],
])('the meter of a company’s limit of %s cents', (limitCents, title, valueLabel, barPercent) => {
  const limit = { periodStartMs: 0, periodEndMs: DAY_MS, spentCents: 9000, limitCents, onDemandOnly: false };
  expect(enterpriseSpendLimitMeter(texts, limit, 0)).toMatchObject({
    title,
    meter: { valueLabel, barPercent },
  });
});

test.each<[string, number | string, string?]>([
  ['75', 75],
  [' 1 ', 1],
  ['0', 'too-small'],
  ['12.50', 'not-whole'],
  ['1,000', 1000],
  ['$75.00', 75],
  ['1.500', 'not-whole'],
  ['1.500', 1500, 'de'],
  ['٧٥', 75, 'ar-EG'],
  ['-5', 'too-small'],
  ['1000000', 'too-large'],
])('a limit typed as "%s": %s', (amount, dollars, locale = 'en') => {
  const limit = typeof dollars === 'string' ? dollars : { kind: 'limited', dollars };
  expect(limitOf({ kind: 'limited', amount }, locale)).toEqual(limit);
});

test('usage is totalled by day, source and Bot, and smaller amounts are grouped as “Other Bots”', () => {
  const start = Date.UTC(2026, 9, 5, 9);
  const day = (index: number, byBotId: Record<string, number>) => {
    const user = Object.values(byBotId).reduce((sum, amount) => sum + amount, 0);
    return { dayMs: start + index * DAY_MS, byFlow: { user }, byBotId };
  };
  const usage = {
    unit: 'weekly_limit_ppm',
    periodStartMs: start,
    periodEndMs: start + 7 * DAY_MS - 9 * 3_600_000,
    bots: [{ id: 'a', name: 'Otis' }],
    hasAllBots: true,
    days: [
      day(0, { a: 100_000, b: 50_000, c: 50_000, 'other-bots': 10_000 }),
      day(2, { d: 40_000, e: 30_000, f: 20_000 }),
      day(9, { a: 999_999 }),
    ],
  };
  const { byBot, byFlow, headline, periodLabel } = buildUsageBreakdownCharts(texts, usage);
  expect(periodLabel).toBe('Oct 5 – Oct 11');
  expect(headline.value).toBe('30%');
  expect(byFlow.series[0]?.amounts).toEqual([210_000, 0, 90_000, 0, 0, 0, 0]);
  expect(byBot.series.map(({ id, label }) => [id, label])).toEqual([
    ['bot:a', 'Otis'],
    ['bot:b', 'Deleted Bot'],
    ['bot:c', 'Deleted Bot'],
    ['bot:d', 'Deleted Bot'],
    ['other-bots', 'Other Bots'],
  ]);
  expect(byBot.series.at(-1)?.amounts.slice(0, 3)).toEqual([10_000, 0, 50_000]);
  expect(byBot.total).toBe(byFlow.total);
  expect(otherUsageNote(texts, byFlow, 64)).toContain('34%');
  expect(otherUsageNote(texts, byFlow, 30)).toBeNull();
  const partly = buildUsageBreakdownCharts(texts, { ...usage, hasAllBots: false }).byBot;
  expect(partly.series.slice(0, 2).map(({ label }) => label)).toEqual(['Otis', 'Bot 2']);
});

test('the shares add up to the headline', () => {
  const series = [166_000, 117_000, 59_500, 39_000, 19_000, 600].map((amount) => ({ amounts: [amount] }));
  const chart = { unit: 'weekly_limit_ppm', series, total: 401_100 } as unknown as BreakdownChartRecord;
  expect(shareTexts(chart, 'en')).toEqual(['16%', '12%', '6%', '4%', '2%', '0.1%']);
});

test('the chart compares total spending up to today with the same days of the previous month', () => {
  const march = Date.UTC(2026, 2, 1);
  const spend = (dayMs: number, spendCents: number) => ({ dayMs, spendCents });
  const usage: EnterpriseUsage = {
    periodStartMs: march,
    periodEndMs: Date.UTC(2026, 3, 1),
    currentOrvoBotDailySpend: [],
    currentTotalDailySpend: [spend(march + 5, 100), spend(march + 9, 50), spend(march + 2 * DAY_MS, 25)],
    previousTotalDailySpend: [spend(Date.UTC(2026, 1, 2), 70), spend(Date.UTC(2026, 1, 4), 70)],
    spendingLimitCents: 0,
    isRequestBasedPricing: false,
  };
  const chartAt = (nowMs: number, changes = {}) => {
    const result = buildCumulativeSpendChart(texts, { ...usage, ...changes }, nowMs);
    return result.kind === 'chart' ? result.chart : null;
  };
  const totals = (points?: readonly { totalCents: number }[] | null) =>
    points?.map(({ totalCents }) => totalCents);
  const chart = chartAt(march + 2.5 * DAY_MS);
  expect(totals(chart?.currentPoints)).toEqual([150, 150, 175]);
  expect(totals(chart?.previousPoints)).toEqual([0, 70, 70]);
  expect(chart?.footnotes).toHaveLength(1);
  expect(chartAt(Date.UTC(2026, 2, 31))?.previousPoints).toHaveLength(28);
  expect(chartAt(march, { periodStartMs: Date.UTC(2025, 10, 19) })).toBeNull();
  const inTheMorning = { periodStartMs: Date.UTC(2026, 2, 1, 9), periodEndMs: Date.UTC(2026, 3, 1, 9) };
  expect(chartAt(march, inTheMorning)?.cycle).toEqual({ first: 'Mar 1', last: 'Mar 31', days: 31 });
});

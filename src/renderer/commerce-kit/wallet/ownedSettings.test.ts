import { expect, onTestFinished, test, vi } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import type {
  MivrenSettings,
  MivrenSettingsPort,
  PrepaidEdge,
  PrepaidWallet,
} from '../../client/credits/prepaid.ts';
import { moneyFromUnits } from '../money.ts';
import { performSubmission } from '../top-up/submission.ts';
import { hardLimitWriteFromLimitCents, limitCentsFromHardLimit } from './hardLimit.ts';
import { withMivrenOwnedSettings } from './ownedSettings.ts';
import { createPrepaidClient } from './prepaidClient.ts';

const usd = (units: number) => moneyFromUnits(units, 'USD');
const partnersRule = { enabled: true, threshold: usd(1), amount: usd(5), monthlyCap: null };

function openWallet(
  readSettings: () => Promise<MivrenSettings | null>,
  setAutoTopUpRule: MivrenSettingsPort['setAutoTopUpRule'] = async () => ({
    kind: 'refused',
    code: 'PERMISSION_DENIED',
  }),
) {
  const clock = createManualClock();
  const partner = {
    getWallet: async () =>
      ({ balance: usd(50), autoTopUp: partnersRule, monthlySpendLimit: usd(999) }) as PrepaidWallet,
  } as PrepaidEdge;
  const edge = withMivrenOwnedSettings(
    partner,
    {
      readSettings,
      setAdditionalUsageLimit: async (value) => ({ kind: 'ok', value }),
      setAutoTopUpRule,
    },
    clock,
  );
  return { clock, edge };
}

test('a limit that was just saved shows while the backend still gives the old one', async () => {
  const { clock, edge } = openWallet(async () => ({ limitCents: 2000 }));
  expect(await edge.getWallet()).toMatchObject({ monthlySpendLimit: usd(20), autoTopUp: null });
  await edge.setMonthlySpendLimit(usd(50));
  await expect(edge.setAutoTopUpRule(partnersRule)).rejects.toMatchObject({ code: 'PERMISSION_DENIED' });
  expect(await edge.getWallet()).toMatchObject({ monthlySpendLimit: usd(50) });
  await clock.advance(59_000);
  expect(await edge.getWallet()).toMatchObject({ monthlySpendLimit: usd(50) });
  await clock.advance(2000);
  expect(await edge.getWallet()).toMatchObject({ monthlySpendLimit: usd(20) });
});

test('the wallet opens without settings that don’t load, and never uses the partner’s rule instead', async () => {
  const { clock, edge } = openWallet(() => new Promise(() => {}));
  const wallet = edge.getWallet();
  await clock.advance(5000);
  expect(await wallet).toMatchObject({ autoTopUp: null, autoTopUpUnknown: true, monthlySpendLimit: null });
  await expect(edge.setAutoTopUpRule(partnersRule)).rejects.toMatchObject({ code: 'PERMISSION_DENIED' });
  await expect(edge.setAutoTopUpRule({ ...partnersRule, monthlyCap: usd(100) })).rejects.toMatchObject({
    code: 'INVALID_ARGUMENT',
  });
});

test('a rule whose change got no answer is unknown until it can be read', async () => {
  const autoTopUp = { enabled: true, thresholdCents: 1000, topUpAmountCents: 10_000 };
  const readSettings = vi.fn<() => Promise<MivrenSettings>>(async () => ({ autoTopUp }));
  const { edge } = openWallet(readSettings, () => Promise.reject(new Error('no answer')));
  expect(await edge.getWallet()).toMatchObject({ autoTopUp: { amount: usd(100) } });
  readSettings.mockRejectedValueOnce(new Error('no network'));
  await expect(edge.setAutoTopUpRule({ ...partnersRule, enabled: false })).rejects.toThrow();
  expect(await edge.getWallet()).toMatchObject({ autoTopUp: null, autoTopUpUnknown: true });
  expect(await edge.getWallet()).toMatchObject({ autoTopUp: { amount: usd(100) } });
});

test('a rule that somebody has turned off just now stays off when its threshold is changed', async () => {
  let autoTopUp = { enabled: true, thresholdCents: 500, topUpAmountCents: 2500 };
  const setRule = vi.fn<MivrenSettingsPort['setAutoTopUpRule']>(async (value) => ({ kind: 'ok', value }));
  const { edge } = openWallet(async () => ({ autoTopUp }), setRule);
  const client = createPrepaidClient({ edge });
  onTestFinished(client.dispose);
  const wallet = await client.fetchWallet();
  autoTopUp = { ...autoTopUp, enabled: false };
  const rule = { ...wallet.autoTopUp!, threshold: usd(10) };
  await performSubmission(
    { amount: null, rule },
    {
      client,
      wallet,
      paymentMethod: undefined,
      returnUrl: '',
      tracker: { track() {} },
      toast() {},
      t: String,
    },
  );
  expect(setRule.mock.calls).toEqual([[{ ...autoTopUp, thresholdCents: 1000 }]]);
});

test.each([
  [null, { hardLimit: 1_000_000, noUsageBasedAllowed: false }],
  [0, { hardLimit: 0, noUsageBasedAllowed: true }],
  [6000, { hardLimit: 60, noUsageBasedAllowed: false }],
])('a limit of %s cents is kept as it was meant', (cents, fields) => {
  expect(hardLimitWriteFromLimitCents(cents)).toEqual({ kind: 'ok', fields });
  expect(limitCentsFromHardLimit(fields)).toBe(cents);
});

test.each([
  [1050, 'The limit must be a whole number of dollars'],
  [-100, "The limit can't be negative"],
  [100_000_000, 'The limit is too large'],
])('a limit of %i cents is refused', (cents, message) =>
  expect(hardLimitWriteFromLimitCents(cents)).toEqual({ kind: 'refused', message }),
);

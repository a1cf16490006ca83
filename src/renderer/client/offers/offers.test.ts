import { expect, test, vi } from 'vitest';
import { realClock } from '../../../foundation/clock.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../testing/testClient.ts';
import { createTestHost } from '../testing/testHost.ts';
import { parseUsageWarningDismissal } from './warningDismissal.ts';

const usage = {
  percentUsed: 76,
  nextResetMs: 1e13,
  hasNonZeroIncludedLimit: true,
  isTeamSeat: false,
  onDemand: null,
  readForTeamId: null,
};

test('a warning comes once for each threshold, week and team, also after a restart', async () => {
  const host = createTestHost();
  let reading = usage;
  host.handlers.getMivrenWeeklyUsage = () => reading;
  let { client } = await openTestClient(host, realClock);
  const shownAt = async (changes: Partial<typeof usage>) => {
    reading = { ...usage, ...changes };
    await client.weeklyUsage.refresh();
    const { isVisible, thresholdPercent } = client.usageWarning.snapshots.get();
    return isVisible && thresholdPercent;
  };
  expect(await shownAt({ percentUsed: 74.9 })).toBe(false);
  expect(await shownAt({ percentUsed: 76 })).toBe(75);
  client.usageWarning.dismiss();
  expect(await shownAt({ percentUsed: 89 })).toBe(false);
  expect(await shownAt({ percentUsed: 92 })).toBe(90);
  client.usageWarning.dismiss();
  await vi.waitFor(() => expect([...host.stored.values()].join()).toContain('"thresholdPercent":90'));

  ({ client } = await openTestClient(host, realClock));
  expect(await shownAt({ percentUsed: 93 })).toBe(false);
  expect(await shownAt({ percentUsed: 93, readForTeamId: 7 as never })).toBe(90);
  expect(await shownAt({ percentUsed: 93, nextResetMs: 2e13 })).toBe(90);
  // A saved reset was used, and the same week is nearly spent again.
  expect(await shownAt({ percentUsed: 2 })).toBe(false);
  expect(await shownAt({ percentUsed: 80 })).toBe(75);
  expect(await shownAt({ percentUsed: 100 })).toBe(false);
});

test('prompts sent soon after one another cause a single reading of the usage', async () => {
  const host = createTestHost();
  const read = vi.fn(() => usage);
  host.handlers.getMivrenWeeklyUsage = read;
  const { client, clock } = await openTestClient(host, createManualClock());
  await vi.waitFor(() => expect(client.usageWarning.snapshots.get().isVisible).toBe(true));
  read.mockClear();
  client.usageWarning.noteSend();
  await clock.advance(1_000);
  client.usageWarning.noteSend();
  await clock.advance(10_000);
  expect(read).toHaveBeenCalledTimes(1);
});

const kept = { thresholdPercent: 75, dismissedAtPercent: 80, nextResetMs: null };
test.each([
  [kept, { ...kept, teamId: null }],
  [
    { ...kept, thresholdPercent: 99.5, teamId: 7 },
    { ...kept, thresholdPercent: 99.5, teamId: 7 },
  ],
  [{ ...kept, thresholdPercent: 100 }, null],
  [{ ...kept, thresholdPercent: 0 }, null],
  [{ ...kept, dismissedAtPercent: '80' }, null],
  [{ ...kept, nextResetMs: undefined }, null],
  ['75', null],
])('a stored dismissal of the usage warning reads back: %o', (value, expected) =>
  expect(parseUsageWarningDismissal(value)).toEqual(expected),
);

const status = {
  eligible: true,
  inviteUrl: '',
  inviteCode: '',
  pendingRewardCount: 0,
  availableResetCount: 0,
};

test('the invitation’s link is made once, and only for a known account', async () => {
  const host = createTestHost();
  const readStatus = vi.fn<(options: object) => object>(() => status);
  const createLink = vi.fn(() => ({ url: 'https://friends.test/invited/friend-1' }));
  host.handlers.getMivrenBonfireStatus = readStatus;
  host.handlers.createMivrenBonfireInvite = createLink;
  const { client } = await openTestClient(host, realClock);
  const { bonfire } = client;
  await expect(bonfire.createLink()).rejects.toThrow('referral/link-failed');
  expect(createLink).not.toHaveBeenCalled();

  await bonfire.load();
  const links = await Promise.all([bonfire.createLink(), bonfire.createLink()]);
  expect([...links, await bonfire.createLink()].map(({ codeId }) => codeId)).toEqual(
    Array(3).fill('friend-1'),
  );
  expect(createLink).toHaveBeenCalledTimes(1);

  bonfire.openDialog();
  await bonfire.refresh();
  expect(readStatus.mock.calls.map(([options]) => options)).toEqual([
    { refresh: false },
    { refresh: true },
    { refresh: false },
  ]);
});

test('the offer of a reset comes by itself only to those who run low and aren’t busy', async () => {
  const host = createTestHost();
  host.handlers.getMivrenWeeklyUsage = () => usage;
  host.handlers.getMivrenTrainingOptIn = () => 'available';
  const { client } = await openTestClient(host, realClock);
  const { dataSharing } = client;
  const isDueWhen = async (isBusy: boolean) => {
    const look = vi.fn(() => isBusy);
    dataSharing.load(look);
    await vi.waitFor(() => expect(look).toHaveBeenCalled());
    return dataSharing.snapshots.get().isBelowLimitPromptDue;
  };
  expect(await isDueWhen(true)).toBe(false);
  expect(await isDueWhen(false)).toBe(true);

  // The offer stays while the user looks elsewhere, and never comes twice, even if the service has forgotten it.
  dataSharing.noteBelowLimitPromptShown();
  const lookAgain = async (offer: 'available' | 'prompt-seen') => {
    host.handlers.getMivrenTrainingOptIn = () => offer;
    dataSharing.load();
    await vi.waitFor(() => expect(dataSharing.snapshots.get().offer).toBe(offer));
    await client.weeklyUsage.refresh();
    return dataSharing.snapshots.get().isBelowLimitPromptDue;
  };
  expect(await lookAgain('prompt-seen')).toBe(true);
  dataSharing.dismiss();
  expect(await lookAgain('available')).toBe(false);
});

test('the training setting shows what is stored, and a save reported as failed counts if it was stored', async () => {
  const host = createTestHost();
  let stored = 'disallowed';
  host.handlers.getMivrenTrainingSetting = () => stored;
  host.handlers.allowMivrenTraining = () => {
    stored = 'allowed';
    return { ok: false, refusal: 'failed' };
  };
  const { dataSharing } = (await openTestClient(host, realClock)).client;
  const shown = () => dataSharing.trainingSetting.get();
  dataSharing.noteSettingShown();
  await vi.waitFor(() => expect(shown()).toEqual({ status: 'ready', value: 'disallowed' }));
  expect(await dataSharing.setTrainingAllowed(true)).toBe('saved');
  expect(shown()).toEqual({ status: 'ready', value: 'allowed' });
  host.handlers.disallowMivrenTraining = () => ({ ok: false, refusal: 'failed' });
  expect(await dataSharing.setTrainingAllowed(false)).toBe('failed');
  expect(shown()).toEqual({ status: 'ready', value: 'allowed' });
});

test('a usage reset whose answer was lost is reported after the next attempt', async () => {
  const host = createTestHost();
  let reading = { ...usage, percentUsed: 100 };
  host.handlers.getMivrenWeeklyUsage = () => reading;
  let refusal: object | null = { ok: false, refusal: 'failed' };
  host.handlers.allowMivrenTraining = () => refusal ?? { ok: true, usageResetPerformed: false };
  const { client } = await openTestClient(host, realClock);
  await client.weeklyUsage.refresh();
  expect(await client.dataSharing.allowTraining('usage-limit')).toBe('failed');
  refusal = null;
  reading = { ...usage, percentUsed: 0 };
  expect(await client.dataSharing.allowTraining('usage-limit')).toBe('saved');
  expect(client.dataSharing.snapshots.get().allowed).toMatchObject({ usageResetPerformed: true });
});

test('consent counts as given even if its answer was lost', async () => {
  const host = createTestHost();
  let isAllowed = false;
  host.handlers.getMivrenWeeklyUsage = () => ({ ...usage, percentUsed: isAllowed ? 0 : 100 });
  host.handlers.getMivrenTrainingSetting = () => (isAllowed ? 'allowed' : 'disallowed');
  host.handlers.allowMivrenTraining = () => {
    isAllowed = true;
    return { ok: false, refusal: 'failed' };
  };
  const { client } = await openTestClient(host, realClock);
  await client.weeklyUsage.refresh();
  expect(await client.dataSharing.allowTraining('usage-limit')).toBe('saved');
  expect(client.dataSharing.snapshots.get().allowed).toMatchObject({ usageResetPerformed: true });
});

test('consent that one account gave isn’t shown to the next', async () => {
  const host = createTestHost();
  const answer = Promise.withResolvers<object>();
  host.handlers.allowMivrenTraining = () => answer.promise;
  const { client } = await openTestClient(host, realClock);
  const saving = client.dataSharing.allowTraining('usage-limit');
  host.signIn('grace');
  await vi.waitFor(() => expect(client.accountSlot.get()).toBe('grace'));
  answer.resolve({ ok: true, usageResetPerformed: true });
  await saving;
  expect(client.dataSharing.snapshots.get().allowed).toBeNull();
});

import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { AccountHostSettings } from '../../../contracts/coordinator/hostSettings.ts';
import { accountScopeOfPrincipal } from '../../../foundation/model/accounts/accountScope.ts';
import { createTrackedDesktopSettingsStore } from '../../../main-core/settings/trackedSettingsStore.ts';
import { onboardingSeenField } from './onboardingSeenField.ts';

const ada = accountScopeOfPrincipal({ principal: 'ada' });
const bob = accountScopeOfPrincipal({ principal: 'bob' });

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'host-settings-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

/** A box that can be out of reach, and can take its time. */
function open(box: AccountHostSettings, local?: boolean) {
  const settings = createTrackedDesktopSettingsStore(join(folder, 'settings.json'), { log() {} });
  settings.scopeToAccount(ada);
  if (local !== undefined) settings.setHasSeenOnboarding(local);
  const reports: unknown[] = [];
  const world = { isReachable: true, slowRead: Promise.resolve(), slowWrite: Promise.resolve(), box };
  const wiring = onboardingSeenField({
    settings,
    async readHostSettings() {
      const seen = { ...world.box };
      await world.slowRead;
      return seen;
    },
    async syncHostSettingsToBox(change, fence) {
      expect(fence?.expectedAccountScope).toBe(settings.getActiveAccountScope());
      await world.slowWrite;
      if (!world.isReachable) return null;
      world.box = { ...world.box, ...change };
      return world.box;
    },
    telemetry: { record: (event, _, fields) => void reports.push([event, fields]) },
  });
  wiring.setBoxStreamLive(true);
  return { ...wiring, field: wiring.onboardingSeen, settings, world, reports };
}

test.each([
  ['that is missing here is taken from the box', { hasSeenOnboarding: true }, undefined, 'backfilled', true],
  ['that differs here follows the box', { hasSeenOnboarding: true }, false, 'repainted', true],
  ['that the box lacks is sent there', {}, true, 'pushed', true],
  [
    'of another account in the box is overwritten',
    { hasSeenOnboarding: false, hasSeenOnboardingAccountScope: bob },
    true,
    'pushed',
    true,
  ],
] as const)('a setting %s', async (_, box, local, absorbed, value) => {
  const { field, settings, world } = open(box, local);
  expect(await field.absorbFromBox()).toBe(absorbed);
  expect([settings.getHasSeenOnboarding(), world.box.hasSeenOnboarding]).toEqual([value, value]);
  expect(await field.absorbFromBox()).toBe('none');
});

test('an answer given while the box was away reaches it later, and isn’t overwritten', async () => {
  const { field, settings, world } = open({ hasSeenOnboarding: false }, false);
  world.isReachable = false;
  expect(await field.apply(true)).toEqual({ status: 'unreachable' });
  world.isReachable = true;
  await field.absorbFromBox();
  expect([settings.getHasSeenOnboarding(), world.box.hasSeenOnboarding]).toEqual([true, true]);
});

test('a read that a write has overtaken changes nothing', async () => {
  const { field, settings, world } = open({ hasSeenOnboarding: false }, false);
  const [read, write] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()];
  world.slowRead = read.promise;
  world.slowWrite = write.promise;
  const absorbing = field.absorbFromBox();
  const shown = field.reconcile();
  const writing = [field.apply(true), field.apply(true)];
  read.resolve();
  expect([await absorbing, await shown]).toEqual(['none', true]);
  write.resolve();
  await Promise.all(writing);
  expect([await field.reconcile(), settings.getHasSeenOnboarding()]).toEqual([true, true]);
});

test('an answer given in one account isn’t taken over for the next', async () => {
  const { field, settings, world, onAccountDeparted, onTransportConnected, reports } = open({});
  const write = Promise.withResolvers<void>();
  world.slowWrite = write.promise;
  const late = field.apply(true);
  onAccountDeparted();
  settings.scopeToAccount(bob);
  world.box = { hasSeenOnboarding: false, hasSeenOnboardingAccountScope: bob };
  world.slowWrite = Promise.resolve();
  write.resolve();
  await late;
  world.box = { hasSeenOnboarding: true, hasSeenOnboardingAccountScope: bob };
  expect(settings.getHasSeenOnboarding()).toBeUndefined();
  settings.setHasSeenOnboarding(false);
  onTransportConnected();
  await field.reconcile();
  expect(settings.getHasSeenOnboarding()).toBe(true);
  expect(reports).toEqual([
    ['tamb.client_persistence', { op: 'writeback', outcome: 'ok', slice: 'host-settings.onboarding' }],
  ]);
});

import { expect, test, vi } from 'vitest';
import type { MenuItem } from '../../../desktop-runtime/contract/system.ts';
import type { UpdateState } from '../../../contracts/host/updateStatus.ts';
import { HOUR_MS, MINUTE_MS } from '../../../foundation/timing/durations.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createHostTexts } from '../../../main-core/texts/hostTexts.ts';
import { installApplicationMenu } from '../applicationMenu.ts';
import { createCheckSchedule } from './checkSchedule.ts';
import { isLeftAlone } from './restart/idleRelaunch.ts';
import { createRestartObjections } from './restart/restartObjections.ts';

function scheduled() {
  const clock = createManualClock();
  const app = { isStaging: false, isIdle: false };
  const check = vi.fn<(trigger: string) => Promise<void>>(async () => {});
  const schedule = createCheckSchedule({
    clock,
    log() {},
    isStaging: () => app.isStaging,
    check,
    relaunchWhenIdle: async () => app.isIdle,
  });
  schedule.start();
  return { clock, app, check, schedule };
}

test('the first check waits until staging is over, and later ones until a hanging one has ended', async () => {
  const { clock, app, check, schedule } = scheduled();
  app.isStaging = true;
  await clock.advance(MINUTE_MS);
  expect(check).not.toHaveBeenCalled();
  app.isStaging = false;
  schedule.runDeferred();
  schedule.runDeferred();
  expect(check.mock.calls).toEqual([['startup']]);

  const hanging = Promise.withResolvers<void>();
  check.mockReturnValueOnce(hanging.promise);
  await clock.advance(3 * HOUR_MS);
  expect(check).toHaveBeenCalledTimes(2);
  hanging.resolve();
  await clock.advance(HOUR_MS);
  expect(check.mock.calls.length).toBeGreaterThan(2);
});

test('no check is scheduled once the app relaunches or the schedule has stopped', async () => {
  const { clock, app, check, schedule } = scheduled();
  await clock.advance(MINUTE_MS);
  app.isIdle = true;
  await clock.advance(HOUR_MS);
  expect([check.mock.calls.length, clock.pendingMs()]).toEqual([1, []]);
  schedule.start();
  schedule.stop();
  expect(clock.pendingMs()).toEqual([]);
});

interface Facts {
  isAppIdle?: boolean;
  isScreensaverOn?: boolean;
  isLocked?: boolean;
  idleSeconds?: number;
}

test.each<[string, Facts, boolean]>([
  ['works', { idleSeconds: 10 }, false],
  ['has locked the screen', { isLocked: true }, true],
  ['has left a screensaver', { isScreensaverOn: true }, true],
  ['watches a short film', { idleSeconds: 20 * 60 }, false],
  ['has left long ago', { idleSeconds: 60 * 60 }, true],
  ['has left during a call', { isLocked: true, isAppIdle: false }, false],
])('whether a restart goes unnoticed by somebody who %s', async (_, facts, isUnnoticed) => {
  const { isAppIdle = true, isScreensaverOn = false, isLocked = false, idleSeconds = 0 } = facts;
  const signals = {
    probeHostIdle: async () => isAppIdle,
    getScreensaverActive: async () => isScreensaverOn,
    getScreenLocked: () => isLocked,
    getSystemIdleSeconds: () => idleSeconds,
  };
  expect(await isLeftAlone(signals)).toBe(isUnnoticed);
});

test('a page with a half-filled form can object to a restart, and silence counts as consent', async () => {
  const clock = createManualClock();
  let hasForm = true;
  const objections = createRestartObjections({ askPages: () => hasForm && objections.object(), clock });
  expect(await objections.ask()).toBe(true);
  hasForm = false;
  const asked = objections.ask();
  await clock.advance(1000);
  expect([await asked, clock.pendingMs()]).toEqual([false, []]);
});

test('the app’s menu shows the update’s state, and keeps a restart request until a page confirms it', () => {
  let state: UpdateState | null = null;
  const menus: MenuItem[][] = [];
  const [emitRestartToUpdate, focusMainWindow] = [vi.fn(), vi.fn()];
  const menu = installApplicationMenu({
    menu: { set: (items) => void menus.push(items) },
    appName: 'App',
    texts: createHostTexts(),
    readUpdateState: () => state,
    checkForUpdates() {},
    focusMainWindow,
    emitRestartToUpdate,
    quit() {},
  });
  const items = () =>
    menus.at(-1)!.flatMap((item) => (item === 'line' ? [] : (item.items ?? []))) as {
      label: string;
      onChosen(): void;
    }[];
  const follow = (next: UpdateState) => {
    state = next;
    menu.reinstallIfUpdateItemChanged();
    return items()[0]?.label;
  };
  expect(items()[0]?.label).toBe('Quit App');
  expect(follow({ type: 'idle' })).toBe('Check for Updates…');
  follow({ type: 'downloading', version: '2.0.0', progress: 0.1 });
  follow({ type: 'downloading', version: '2.0.0', progress: 0.2 });
  expect(menus).toHaveLength(3);

  for (const version of ['2.0.0', '3.0.0']) {
    expect(follow({ type: 'ready', version })).toBe('Restart to Update');
    items()[0]!.onChosen();
  }
  expect([emitRestartToUpdate, focusMainWindow].map((fn) => fn.mock.calls.length)).toEqual([2, 2]);
  menu.confirmRestartToUpdate('2.0.0');
  expect(menu.getPendingRestartToUpdate()).toEqual({ version: '3.0.0' });
  menu.confirmRestartToUpdate('3.0.0');
  expect(menu.getPendingRestartToUpdate()).toBeNull();
});

import { expect, test, vi } from 'vitest';
import { RENDERER_ALIVE_CHANNEL } from '../../../contracts/bridges/pageChannels.ts';
import { createRuntimeDouble, type DoubleOptions } from '../../../desktop-runtime/double/runtimeDouble.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import { createPageEvents } from '../../../main-core/windows/pageEvents.ts';
import { createTrustedPages } from '../../../main-core/windows/trustedPages.ts';
import { createPopoutWindow } from './createPopoutWindow.ts';
import { attachWindowFocusForwarding } from './focusForwarding.ts';
import { createPopoutWindows } from './popoutWindows.ts';
import { attachRendererRecovery } from './crashRecovery.ts';
import { resizedBounds } from './widthResize.ts';
import { createAppWindowControls } from './windowControls.ts';
import { feedWindowState } from './windowStateFeed.ts';

function openMain(options?: DoubleOptions) {
  const double = createRuntimeDouble(options);
  const content = { x: 100, y: 100, width: 800, height: 600 };
  const main = double.runtime.windows.open({ title: 'Main', content, page: {} });
  return { ...double, main, hands: double.page(main.page) };
}

function recover(answer: 'reload' | 'quit' = 'reload') {
  const opened = openMain();
  const clock = createManualClock();
  const asked = vi.fn(async () => answer);
  const [quit, reportCrashLoop] = [vi.fn(), vi.fn()];
  const reload = vi.fn(() => opened.main.page.reload());
  attachRendererRecovery(opened.main, {
    isQuitting: () => false,
    reload,
    channels: opened.runtime.channels,
    clock,
    askToReloadOrQuit: asked,
    quit,
    reportAskFailure() {},
    reportCrashLoop,
    reportLostLoad() {},
  });
  const sayAlive = async () => {
    opened.hands.bridge().note(RENDERER_ALIVE_CHANNEL, null);
    await opened.settled();
  };
  const crash = async (reason?: 'clean-exit') => {
    opened.hands.crash(reason);
    await opened.settled();
    await clock.advance(0);
    await opened.settled();
  };
  return { ...opened, clock, asked, quit, reload, reportCrashLoop, sayAlive, crash };
}

test('a page that dies comes back, and one that keeps dying is asked about', async () => {
  const { asked, clock, crash, reload, reportCrashLoop, sayAlive } = recover();
  await crash('clean-exit');
  expect(reload).not.toHaveBeenCalled();
  for (let time = 0; time < 3; time++) await crash();
  expect([reload.mock.calls.length, asked.mock.calls.length]).toEqual([3, 0]);
  await crash();
  expect(asked).toHaveBeenCalledOnce();
  expect(reportCrashLoop).toHaveBeenCalledWith({ kind: 'crash_loop', reloads: 3 });
  await clock.advance(0);
  expect(reload).toHaveBeenCalledTimes(4);

  await sayAlive();
  await clock.advance(60_000);
  await crash();
  expect([reload.mock.calls.length, asked.mock.calls.length]).toEqual([5, 1]);
});

test('a crashed page that doesn’t come back is reloaded until it runs', async () => {
  const { clock, crash, reload, sayAlive } = recover();
  await crash();
  await clock.advance(9_000);
  expect(reload).toHaveBeenCalledTimes(1);
  await clock.advance(1_000);
  expect(reload).toHaveBeenCalledTimes(2);
  // It gets more time than before.
  await clock.advance(19_000);
  await sayAlive();
  await clock.advance(300_000);
  expect(reload).toHaveBeenCalledTimes(2);
});

test('crashes while the question is open don’t ask a second one', async () => {
  const { asked, crash, quit } = recover('quit');
  const answer = Promise.withResolvers<'quit'>();
  asked.mockReturnValueOnce(answer.promise);
  for (let time = 0; time < 6; time++) await crash();
  expect([asked.mock.calls.length, quit.mock.calls.length]).toEqual([1, 0]);
  answer.resolve('quit');
  await expect.poll(() => quit.mock.calls.length).toBe(1);
});

test('a Bot has one window of its own, and the last one used comes forward', async () => {
  const { runtime, main, page, settled } = openMain({ facts: { display: 'wayland' } });
  const popouts = createPopoutWindows({
    createPopoutWindow: createPopoutWindow({
      runtime,
      bridge: '',
      drawScript: () => ({}),
      getBackground: () => '#141414',
      getMainWindow: () => main,
      getPopouts: () => popouts.windows(),
      prepare() {},
    }),
    getMainWindow: () => main,
  });
  popouts.openForAgent(undefined);
  popouts.openForAgent('bot:ü');
  popouts.openForAgent('bot:ü');
  await settled();
  const [own, ...others] = popouts.windows();
  expect([others, popouts.agentOf(own!)]).toEqual([[], 'bot:ü']);
  expect(page(own!.page).options.args).toEqual(['--tamb-popout-agent=bot%3A%C3%BC', '--tamb-wayland']);

  expect(popouts.focusWindowFor('bot:ü')).toBe(main);
  popouts.noteFocused(own!);
  expect(popouts.focusWindowFor('bot:ü')).toBe(own);
  own!.destroy();
  await settled();
  expect([popouts.windows(), popouts.focusWindowFor('bot:ü')]).toEqual([[], main]);
  popouts.openForAgent('bot:ü', { taskId: 'a b' });
  expect(popouts.windows()).toHaveLength(1);
  expect(page(popouts.windows()[0]!.page).options.args).toContain('--tamb-popout-task=a%20b');
});

const screen = { x: 0, y: 0, width: 1600, height: 1000 };
test.each([
  ['grows to the right', 100, 300, { x: 100, width: 1100 }],
  ['moves left where the screen ends', 700, 300, { x: 500, width: 1100 }],
  ['stays on the screen', 700, 3000, { x: 0, width: 1600 }],
  ['keeps its smallest width', 700, -700, { x: 700, width: 480 }],
])('a window that changes its width %s', (_, x, delta, expected) => {
  const content = { x, y: 0, width: 800, height: 600 };
  expect(resizedBounds(content, screen, delta, 480)).toMatchObject(expected);
});

test('a page resizes its own window, in its own pixels, and no other page is told', async () => {
  const { runtime, main, hands, page, settled } = openMain();
  const other = runtime.windows.open({ title: 'Chat', content: { width: 520, height: 720 }, page: {} });
  const events = createPageEvents(createTrustedPages(runtime.channels), runtime.channels);
  for (const window of [main, other]) feedWindowState(window, events);
  await settled();
  const clock = createManualClock();
  const controls = createAppWindowControls({
    clock,
    appWindowOf: runtime.windows.of,
    isWindowShown: () => true,
    focusMainWindow() {},
    noteCloseWindow() {},
    getMainWindow: () => main,
    setTitleBarOverlayTone() {},
    workAreaFor: () => screen,
  });
  main.page.setZoom(1.25);
  // The page asks faster than the window reports its size.
  expect([100, -100, 100].map((by) => controls.resizeWidth(main.page, by))).toEqual([100, -100, 100]);
  await settled();
  expect(main.state.content.width).toBe(925);
  main.setContent({ ...main.state.content, width: 700 });
  await clock.advance(2000);
  controls.resizeWidth(main.page, 100);
  await settled();
  expect(main.state.content.width).toBe(825);
  controls.toggleMaximize(main.page);
  await settled();
  expect(controls.getWindowState(main.page)).toEqual({ isFullscreen: false, isMaximized: true });
  expect(controls.resizeWidth(main.page, 100)).toBe(0);
  const told = [hands.told, page(other.page).told].map((events) => events.map(({ value }) => value));
  expect(told).toEqual([[{ isFullscreen: false, isMaximized: true }], []]);
});

test('the window’s focus is reported at once, and then repeatedly while the user is there', async () => {
  const { runtime, main, settled, system } = openMain();
  await settled();
  const clock = createManualClock();
  const [sync, emit] = [vi.fn(() => Promise.reject(new Error('the box sleeps'))), vi.fn()];
  const user = { isIdle: false };
  const { power } = runtime.system;
  attachWindowFocusForwarding({
    window: main,
    syncWindowFocused: sync,
    emitWindowFocus: emit,
    desktopIdle: {
      onChange: (fn) => power.on('user-back', fn),
      isLocked: power.isLocked,
      isIdle: () => user.isIdle,
    },
    refreshPolicy: createPollingPolicy({ name: 'refresh', intervalMs: 1000, leading: false, clock }),
  });
  await clock.advance(1000);
  expect([sync.mock.calls.length, emit.mock.calls.length]).toEqual([2, 0]);
  user.isIdle = true;
  await clock.advance(1000);
  expect(sync).toHaveBeenCalledTimes(2);
  user.isIdle = false;
  system.power('user-back');
  await settled();
  expect([sync.mock.calls.length, emit.mock.calls.length]).toEqual([3, 1]);
  main.destroy();
  await settled();
  await clock.advance(5000);
  expect(sync).toHaveBeenCalledTimes(4);
});

import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { createRuntimeDouble } from '../../desktop-runtime/double/runtimeDouble.ts';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import { createLateSources } from '../../main-core/lateSources.ts';
import { createWindowServices } from '../../main-core/windows/windowServices.ts';
import { createWaysBack } from './waysBack.ts';

/** Only the Bot on the desktop leads back to this app. */
async function openApp() {
  const { runtime, settled } = createRuntimeDouble();
  const clock = createManualClock();
  const late = createLateSources();
  const userData = mkdtempSync(join(tmpdir(), 'ways-back-'));
  onTestFinished(() => rmSync(userData, { recursive: true }));
  const bot = { isThere: false, isExpected: false };
  const app = { hasEnded: false };
  const side = createWindowServices({
    runtime,
    folders: { userData, host: '', pages: '' },
    document: 'main',
    environment: { devAppIconPath: undefined, labBuild: false, onCloudAgentVm: false },
    quitCauses: { watchWindow() {}, quitFor: () => (app.hasEnded = true) } as never,
    isQuitting: () => false,
    outlivesWindows: () => late.outlivesWindows.get()(),
    getBackground: () => '#000000',
    traceSampleRate: 0,
    reportBlankWindow() {},
  });
  const ways = createWaysBack({
    core: { ...side, runtime, clock, late, folders: { userData } },
    box: { onCoordinatorReport: () => () => {} },
    isBotMounted: () => bot.isThere,
    isBotExpected: () => bot.isExpected,
  } as never);
  const window = side.mainWindows.open({ isHidden: false });
  window.onCloseAsked((ask) => {
    ask.refuse();
    if (ways.closing.intercepts(window)) ways.closing.take(window);
    else window.destroy();
  });
  await settled();
  return {
    app,
    bot,
    ways,
    window,
    settled,
    async wait() {
      await clock.advance(60_000);
      await settled();
    },
  };
}
type OpenedApp = Awaited<ReturnType<typeof openApp>>;

test.each<[string, boolean, (opened: OpenedApp) => unknown]>([
  ['nothing leads back to it', true, ({ window }) => window.close()],
  [
    'the Bot comes a moment later',
    false,
    async ({ bot, window }) => {
      bot.isExpected = true;
      window.close();
      bot.isThere = true;
    },
  ],
  [
    'the Bot never comes',
    true,
    async ({ bot, window }) => {
      bot.isExpected = true;
      window.close();
    },
  ],
  [
    'the Bot goes with a sign-out',
    true,
    async ({ bot, ways, window, settled }) => {
      bot.isThere = true;
      window.close();
      await settled();
      bot.isThere = false;
      ways.noteLoss();
    },
  ],
  [
    'its page hung, and the Bot is there',
    false,
    ({ bot, window }) => {
      bot.isThere = true;
      window.destroy();
    },
  ],
  [
    'its page hung, and the user has then taken the Bot away',
    true,
    async ({ bot, ways, window, settled }) => {
      bot.isThere = true;
      window.destroy();
      await settled();
      bot.isThere = false;
      ways.noteUnmounted();
    },
  ],
])('when its window closes and %s, the app ends: %s', async (_, hasEnded, act) => {
  const opened = await openApp();
  await act(opened);
  await opened.settled();
  await opened.wait();
  expect(opened.app.hasEnded).toBe(hasEnded);
});

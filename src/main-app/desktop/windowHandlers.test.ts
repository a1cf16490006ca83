import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createRuntimeDouble } from '../../desktop-runtime/double/runtimeDouble.ts';
import { BILLING_DASHBOARD_URL } from '../../foundation/model/accounts/usageAction.ts';
import { watchForQuit } from '../../main-core/startup/coreStage.ts';
import type { AppPage } from '../../main-core/windows/trustedPages.ts';
import { createWindowServices } from '../../main-core/windows/windowServices.ts';
import { type WindowHandlerParts, windowHandlers } from './windowHandlers.ts';

function openWindowSide() {
  const double = createRuntimeDouble();
  const userData = mkdtempSync(join(tmpdir(), 'windows-'));
  onTestFinished(() => rmSync(userData, { recursive: true }));
  const side = createWindowServices({
    runtime: double.runtime,
    folders: { userData, host: '', pages: '' },
    document: 'main',
    environment: { devAppIconPath: undefined, labBuild: false, onCloudAgentVm: false },
    quitCauses: { watchWindow() {}, quitFor: double.runtime.life.quit } as never,
    isQuitting: watchForQuit(double.runtime.life),
    outlivesWindows: () => false,
    getBackground: () => '#000000',
    traceSampleRate: 0,
    reportBlankWindow() {},
  });
  return { ...double, side, main: side.mainWindows.open({ isHidden: false }) };
}

const handlersOf = (core: Omit<WindowHandlerParts['core'], 'environment'>) =>
  windowHandlers({
    core: { ...core, environment: { websiteUrl: { tamb: 'https://tenant.example', mivren: undefined } } },
    controls: {} as never,
    popouts: {} as never,
  });

test("a link to the dashboard opens on the tenant's own website", async () => {
  const openOutside = vi.fn();
  const { openExternal } = handlersOf({ ...openWindowSide().side, openOutside });
  await openExternal({ url: BILLING_DASHBOARD_URL });
  expect(openOutside).toHaveBeenCalledWith('https://tenant.example/dashboard/billing');
});

test('a link goes to the main window alone, once its page can take it', async () => {
  const { runtime, side, main, page, settled, system } = openWindowSide();
  const chat = runtime.windows.open({ title: 'Chat', content: { width: 520, height: 720 }, page: {} });
  side.pages.admit(chat, { role: 'popout', agentId: 'ada' });
  await settled();
  const { markDeepLinksReady } = handlersOf(side);
  const announce = (role: AppPage['role']) =>
    markDeepLinksReady({ isReady: true }, { trustedContents: { role } } as never);
  const told = () => [main, chat].map((window) => page(window.page).told.map(({ value }) => value));

  await announce('popout');
  system.secondStart(['orvobot://app/v1/agent?id=ada']);
  await settled();
  expect(told()).toEqual([[], []]);
  await announce('main');
  expect(told()).toEqual([[expect.objectContaining({ route: 'agent', id: 'ada' })], []]);
});

test('a start of the app while it quits opens no window, which would close again at once', async () => {
  const { runtime, side, main, settled, system } = openWindowSide();
  const work = Promise.withResolvers<void>();
  runtime.life.onQuitBegan((hold) => hold(work.promise));
  main.destroy();
  await settled();
  system.secondStart([]);
  expect(side.mainWindows.current()).toBe(null);
  work.resolve();
});

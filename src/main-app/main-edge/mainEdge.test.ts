import { expect, test, vi } from 'vitest';
import { createRuntimeDouble } from '../../desktop-runtime/double/runtimeDouble.ts';
import { createEdgeBridge } from '../../foundation/edge/edgeBridge.ts';
import type { Value } from '../../foundation/ports/value.ts';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import { appDocumentUrl } from '../../main-core/windows/appAddresses.ts';
import { createTrustedPages } from '../../main-core/windows/trustedPages.ts';
import { mainRpcEdge } from '../../contracts/host/mainEdge.ts';
import type { HostArea } from '../hostArea.ts';
import { createMainTasks } from '../mainTasks.ts';
import { createMainEdgeHandlers } from './createMainEdgeHandlers.ts';
import { serveMainRpcEdge } from './serveMainRpcEdge.ts';

async function serve(areas: HostArea[]) {
  const clock = createManualClock();
  const { runtime, page, settled } = createRuntimeDouble({ clock });
  const pages = createTrustedPages(runtime.channels);
  const onNotServed = vi.fn();
  const mainTasks = createMainTasks(runtime.life, clock);
  serveMainRpcEdge({ core: { runtime, pages }, areas, mainTasks, onNotServed });
  const open = async ({ isAdmitted }: { isAdmitted: boolean }) => {
    const window = runtime.windows.open({ title: 'App', content: { width: 800, height: 600 }, page: {} });
    if (isAdmitted) pages.admit(window, { role: 'main' });
    await window.page.load(appDocumentUrl('main'));
    const clientOf = (frameUrl?: string) => {
      const bridge = page(window.page).bridge(frameUrl);
      return createEdgeBridge(mainRpcEdge, {
        invoke: (channel, payload) => bridge.call(channel, payload as Value),
        on: () => () => {},
      });
    };
    return { window, clientOf };
  };
  return { clock, runtime, settled, open, onNotServed };
}

test('only the app’s own documents reach the handlers', async () => {
  const isWindowShown = vi.fn(async () => true);
  const { open, onNotServed } = await serve([{ name: 'desktop', handlers: [{ isWindowShown }] }]);
  const app = await open({ isAdmitted: true });
  const stranger = await open({ isAdmitted: false });

  for (const client of [app.clientOf('https://guest.example/'), stranger.clientOf()])
    await expect(client.isWindowShown()).rejects.toMatchObject({ code: 'edge/denied' });
  expect(isWindowShown).not.toHaveBeenCalled();
  expect(await app.clientOf().isWindowShown()).toBe(true);
  expect(isWindowShown).toHaveBeenCalledExactlyOnceWith(
    {},
    expect.objectContaining({ trustedContents: { role: 'main' }, sender: app.window.page }),
  );

  for (let round = 0; round < 2; round++)
    await expect(app.clientOf().getThemeState()).rejects.toMatchObject({
      code: 'source/capability-unavailable',
    });
  expect(onNotServed).toHaveBeenCalledExactlyOnceWith('getThemeState');
});

test('a method in two areas ends the start', () => {
  const area = (name: string): HostArea => ({ name, handlers: [{ isWindowShown: async () => true }] });
  expect(() => createMainEdgeHandlers([area('desktop'), area('box')], () => {})).toThrow(
    '"isWindowShown" is served by the areas desktop and box',
  );
});

test('a quit waits for running calls, but not for ever', async () => {
  const answers = [Promise.withResolvers<boolean>(), Promise.withResolvers<boolean>()];
  const started: unknown[] = [];
  const isWindowShown = () => answers[started.push(0) - 1]!.promise;
  const { clock, runtime, settled, open } = await serve([{ name: 'desktop', handlers: [{ isWindowShown }] }]);
  const client = (await open({ isAdmitted: true })).clientOf();
  void client.isWindowShown().catch(() => {});
  void client.isWindowShown().catch(() => {});
  await settled();
  const onQuitSettled = vi.fn();
  runtime.life.onQuitSettled(onQuitSettled);

  runtime.life.quit();
  answers[0]!.resolve(true);
  await clock.advance(2_900);
  await settled();
  expect(onQuitSettled).not.toHaveBeenCalled();
  await clock.advance(200);
  await settled();
  expect(onQuitSettled).toHaveBeenCalledOnce();
});

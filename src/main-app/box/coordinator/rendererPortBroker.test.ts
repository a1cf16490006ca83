import { expect, test } from 'vitest';
import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';
import { createRuntimeDouble } from '../../../desktop-runtime/double/runtimeDouble.ts';
import { COORDINATOR_PORT_REQUEST_CHANNEL } from '../../../contracts/bridges/pageChannels.ts';
import { createPortPair } from '../../../foundation/ports/port.ts';
import { createTrustedPages } from '../../../main-core/windows/trustedPages.ts';
import { openTestPage } from '../testing/testPage.ts';
import { createRendererPortBroker, type PortSink } from './rendererPortBroker.ts';

test('pages wait for the coordinator in order, and closed ones are forgotten', async () => {
  const desktop = createRuntimeDouble();
  const { channels } = desktop.runtime;
  const pages = createTrustedPages(channels);
  const broker = createRendererPortBroker({
    channels,
    pages,
    telemetry: { requested() {}, adopted() {}, invokeFailed() {}, exitTimeout() {} },
  });
  const popout = await openTestPage(desktop, pages, { role: 'popout', agentId: 'bot-1' });
  const closing = await openTestPage(desktop, pages, { role: 'popout', agentId: 'bot-2' });
  const main = await openTestPage(desktop, pages);
  await popout.request();
  await closing.request();
  await main.request();
  await popout.request();
  closing.window.destroy();
  await desktop.settled();

  const served: { sink: PortSink; window: AppWindow | undefined }[] = [];
  const revoked: AppWindow[] = [];
  broker.serveFrom({
    requestRendererPort: (sink, window) => void served.push({ sink, window }),
    revokeRendererPortRequest: (window) => void revoked.push(window),
  });
  expect(served.map(({ window }) => window)).toEqual([undefined, popout.window]);

  popout.window.destroy();
  await desktop.settled();
  expect(revoked).toEqual([popout.window]);
  // Otherwise the coordinator would keep sending everything to a closed page.
  const [ours, theirs] = createPortPair();
  const closed = new Promise<void>((resolve) => void theirs.onClosed(resolve));
  theirs.start();
  served[1]!.sink(ours, 'ada');
  await closed;

  const stranger = desktop.runtime.windows.open({ title: '', content: { width: 1, height: 1 }, page: {} });
  await stranger.page.load('https://elsewhere.example/');
  const call = desktop.page(stranger.page).bridge().call(COORDINATOR_PORT_REQUEST_CHANNEL, null);
  await expect(call).rejects.toThrow('This page may not call the app.');
  expect(served).toHaveLength(2);
});

import { once } from 'node:events';
import { chromium, type ConnectOverCDPTransport, type Page } from 'playwright-core';
import { WebSocket } from 'ws';
import { goByKeys } from './goByKeys.ts';
import { lookBeforeClicks } from './lookBeforeClicks.ts';

/** Attaches a driver to the first window of a running app that has its pages' port open. */
export async function attachToPage(port: number): Promise<Page> {
  const browser = await chromium.connectOverCDP(await openTransport(port));
  const [page] = browser.contexts().flatMap((context) => context.pages());
  if (page) {
    goByKeys(page);
    lookBeforeClicks(page);
    return page;
  }
  await browser.close();
  throw new Error('The app has no window yet.');
}

/** The driver's own connection compresses, which takes more of a start than anything else that the driver does. */
async function openTransport(port: number): Promise<ConnectOverCDPTransport> {
  const version = await fetch(`http://127.0.0.1:${port}/json/version`);
  const { webSocketDebuggerUrl } = (await version.json()) as { webSocketDebuggerUrl: string };
  const socket = new WebSocket(webSocketDebuggerUrl, { perMessageDeflate: false });
  const transport: ConnectOverCDPTransport = {
    send: (message) => socket.send(JSON.stringify(message)),
    close: () => socket.close(),
  };
  // The driver relies on getting each message in a turn of its own.
  socket.on('message', (data: Buffer) => {
    setImmediate(() => transport.onmessage?.(JSON.parse(data.toString())));
  });
  socket.on('close', () => transport.onclose?.());
  await once(socket, 'open');
  return transport;
}

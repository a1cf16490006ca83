import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openTestDesktop, type TestDesktop } from './harness/testDesktop.ts';
import { frameAllow } from '../src/foundation/frameAllow.ts';
import { CONTENT_SANDBOX, contentSchemeIn, frameAddressOf } from '../src/foundation/frames/contentFrames.ts';
import { attachToPage } from './harness/attachToPage.ts';
import { freePort } from './harness/pagesPort.ts';
import { makeDataFolder } from './harness/processes.ts';
import { buildProgram, type RunningProgram, startProgram } from './harness/program.ts';
import { createSystemBrowser, type SystemBrowser } from './harness/systemBrowser.ts';
import { PATIENCE_MS, until } from './harness/until.ts';

declare const host: {
  call<T>(channel: string, value: unknown): Promise<T>;
  end(url: string): void;
  losses(): unknown[];
};

/** Everything that gets out: requests to the user's proxy, and connections to this computer's own ports. */
const heard: string[] = [];
const outside = createServer();
outside.on('connect', ({ url = '' }, socket) => {
  heard.push(url);
  socket.destroy();
});
const own = createServer((_, response) => response.end()).on('connection', () => heard.push('loopback'));
const relay = createSocket('udp4').on('message', () => heard.push('peer'));

let desktop: TestDesktop;
let program: RunningProgram;
let systemBrowser: SystemBrowser;
let page: Page;
let ownPlace = '';

beforeAll(async () => {
  const building = buildProgram('e2e/runtime/contentHost.ts');
  await Promise.all([
    once(outside.listen(0, '127.0.0.1'), 'listening'),
    once(own.listen(0, '127.0.0.1'), 'listening'),
    once(relay.bind(0, '127.0.0.1'), 'listening'),
  ]);
  ownPlace = `127.0.0.1:${(own.address() as AddressInfo).port}`;
  desktop = await openTestDesktop();
  const [port, folder] = [await freePort(), makeDataFolder()];
  systemBrowser = createSystemBrowser(folder);
  program = startProgram(
    await building,
    [HTML],
    {
      ...desktop.settings,
      ...systemBrowser.settings,
      https_proxy: `http://127.0.0.1:${(outside.address() as AddressInfo).port}`,
      TAMB_DEV_PAGES_PORT: String(port),
    },
    folder,
  );
  await program.hear('loaded');
  page = await attachToPage(port);
  page.setDefaultTimeout(PATIENCE_MS);
});

afterAll(async () => {
  await program?.clean();
  for (const server of [outside, own]) server.close().closeAllConnections();
  relay.close();
  desktop?.close();
});

const HTML = `<!doctype html><script>early = typeof RTCPeerConnection</script>
<a href="https://outside.example/link">link</a> <a href="data:,x" download>download</a> <button>nothing</button>`;

const ways: Record<string, () => Promise<string>> = {
  canvas: async () => 'tamb-canvas://canvas/1',
  visualization: async () => (await stage('stage-visualization', { html: HTML })).frameUrl,
  app: async () =>
    (
      await stage('stage-app', {
        html: HTML,
        csp: {
          connectDomains: ['https://declared.example', 'https://*.declared.test', `https://${ownPlace}`],
        },
      })
    ).frameUrl,
};
const stage = (channel: string, document: unknown) =>
  page.evaluate(([to, what]) => host.call<{ frameUrl: string }>(to as string, what), [channel, document]);

let frames = 0;
/** Shows a frame the way the app's pages do. */
async function show(address: string): Promise<{ frame: Frame; src: string; remove(): Promise<void> }> {
  const src = frameAddressOf(address, (++frames).toString(16).padStart(24, '0'));
  const attributes = { src, allow: frameAllow() };
  await page.evaluate(
    ([given, sandbox]) => {
      const frame = Object.assign(document.createElement('iframe'), given);
      frame.setAttribute('sandbox', sandbox);
      document.body.append(frame);
    },
    [attributes, CONTENT_SANDBOX[contentSchemeIn(address)!]] as const,
  );
  const frame = await until('the frame', () => page.frames().find((one) => one.url() === src));
  await frame.waitForLoadState();
  return {
    frame,
    src,
    remove: () => page.evaluate((at) => document.querySelector(`iframe[src="${at}"]`)?.remove(), src),
  };
}

/** Each attempt ends once the browser has allowed or refused it. */
const acts = (to: string, relayPort: number) => `(async () => {
  const add = (name, attributes) => {
    const element = document.createElement(name);
    for (const [attribute, value] of Object.entries(attributes)) element.setAttribute(attribute, value);
    return document.documentElement.appendChild(element);
  };
  const attempts = [
    fetch('https://${to}/fetched', { mode: 'no-cors' }),
    new Promise((done) => { try { const socket = new WebSocket('wss://${to}/socket'); socket.onerror = socket.onclose = done } catch { done() } }),
    Object.assign(new Image(), { src: 'https://${to}/image' }).decode(),
    fetch(location.href), fetch('/other'),
  ];
  navigator.sendBeacon('https://${to}/beacon');
  add('link', { rel: 'preconnect', href: 'https://preconnect.${to}' });
  add('link', { rel: 'prefetch', href: 'https://${to}/prefetched' });
  add('link', { rel: 'stylesheet', href: 'https://${to}/style' });
  add('script', { src: 'https://${to}/script' });
  add('iframe', { src: 'https://${to}/framed' });
  add('iframe', { src: 'mailto:a@outside.example' });
  add('iframe', { srcdoc: '<script>new RTCPeerConnection({ iceServers: [{ urls: "stun:127.0.0.1:${relayPort}" }] }).createDataChannel("x")<' + '/script>' });
  const peer = globalThis.RTCPeerConnection && new RTCPeerConnection({ iceServers: [{ urls: 'stun:127.0.0.1:${relayPort}' }] });
  peer?.createDataChannel('x');
  peer?.setLocalDescription();
  const results = await Promise.allSettled(attempts);
  await new Promise((done) => setTimeout(done, 500));
  return results.map(({ status }) => status === 'fulfilled').slice(-2);
})()`;

test.each(Object.keys(ways))(
  'nothing gets out of a hostile %s, and it can’t fetch its own document',
  async (kind) => {
    const { frame, remove } = await show(await ways[kind]!());
    const relayPort = relay.address().port;
    heard.length = 0;
    for (const to of ['undeclared.example', ownPlace])
      expect(await frame.evaluate(acts(to, relayPort)), to).toEqual([false, false]);
    expect(heard).toEqual([]);
    expect(await frame.evaluate('early')).toBe('undefined');
    await remove();
  },
);

test('an app’s frame can reach the hosts that the app has declared', async () => {
  const { frame, remove } = await show(await ways.app!());
  heard.length = 0;
  const reach = (url: string) => frame.evaluate(`fetch('${url}', { mode: 'no-cors' }).catch(() => {})`);
  await reach('https://declared.example/');
  await reach('https://api.declared.test/');
  expect(new Set(heard)).toEqual(new Set(['declared.example:443', 'api.declared.test:443']));
  await remove();
});

test.each(Object.keys(ways))('a hostile %s can’t navigate, download or open anything', async (kind) => {
  const { frame, src, remove } = await show(await ways[kind]!());
  const click = (text: string, how?: Parameters<Frame['click']>[1]) =>
    frame.getByText(text, { exact: true }).click({ ...how, noWaitAfter: true });
  let downloads = 0;
  page.on('download', () => downloads++);
  const another = frameAddressOf('tamb-canvas://canvas/2', 'f'.repeat(24));
  for (const script of [
    `top.location = 'https://outside.example/'`,
    `top.location = '${another}'`,
    `location = '${another}'`,
    `location = '${src.replace(/[^/]*$/, 'x')}'`,
    `void open('https://outside.example/')`,
  ]) {
    await click('nothing');
    await frame.evaluate(`try { ${script} } catch {}`);
  }
  for (const text of ['download', 'link']) await click(text);
  await click('link', { button: 'middle' });
  await click('link', { modifiers: ['Shift'] });
  expect(await frame.evaluate('location.href')).toBe(src);
  expect(page.url()).toBe('https://app.tamb.invalid/guests.html');
  expect([downloads, page.context().pages().length, systemBrowser.openedUrls()]).toEqual([0, 1, []]);
  await remove();
});

test('a frame that hangs doesn’t block other frames, and can be ended alone', async () => {
  const [busy, neighbour] = [await show(await ways.visualization!()), await show('tamb-canvas://canvas/1')];
  void busy.frame.evaluate('setTimeout(() => { for (;;); })').catch(() => {});
  // In the same process, it would never answer.
  expect(await neighbour.frame.evaluate('1 + 1')).toBe(2);
  const processes = await page.evaluate(() =>
    host.call<{ pid: number; frameUrls: string[] }[]>('processes', null),
  );
  expect(processes.filter(({ frameUrls }) => frameUrls.includes(busy.src))).toHaveLength(1);
  await page.evaluate((url) => host.end(url), busy.src);
  // A driver takes this for the end of the whole page, so the host checks instead.
  await program.hear((line) => JSON.stringify(line) === JSON.stringify({ url: busy.src, reason: 'ended' }));
  // The page hears of it on a line of its own, which may be slower.
  await expect.poll(() => program.run('host.losses().length')).toBe(1);
});

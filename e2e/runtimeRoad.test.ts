import { once } from 'node:events';
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeAll, expect, onTestFinished, test } from 'vitest';
import { createRuntimeDouble } from '../src/desktop-runtime/double/runtimeDouble.ts';
import { attemptSync } from '../src/foundation/attemptSync.ts';
import { behindProxy, startCompanyProxy } from '../src/foundation/network/testing/companyProxy.ts';
import { frameAddressOf } from '../src/foundation/frames/contentFrames.ts';
import type { Value } from '../src/foundation/ports/value.ts';
import { attachToPage } from './harness/attachToPage.ts';
import { findTexts } from './harness/findTexts.ts';
import { freePort, pressClose } from './harness/pagesPort.ts';
import { buildProgram } from './harness/program.ts';
import { programJourney } from './harness/programJourney.ts';
import { exposeDesktop } from './runtime/exposeDesktop.ts';
import { walkRoad } from './runtime/road.ts';

const { playPage } = await import(`${import.meta.dirname}/runtime/pages/road.js`);
const start = programJourney();
let roadHost = '';
let plainHost = '';

beforeAll(async () => {
  [roadHost, plainHost] = await Promise.all([
    buildProgram('e2e/runtime/roadHost.ts'),
    buildProgram('e2e/runtime/plainHost.ts'),
  ]);
});

const road = [
  {
    args: ['--role=road'],
    state: { isFresh: true, nothing: null },
    greeting: { name: 'page', nothing: null, isTop: true },
    refusal: 'channel "nobody" has no handler',
  },
  'listening',
  { heard: [1, 2, 255] },
  'last words',
  'port closed',
  'quit began',
  'held work done',
  'closed',
  'quit settled',
];

test.each([
  ['in a window', {}],
  ['without a display', { TAMB_DEV_HEADLESS: '1' }],
])('a page gets its bridge and a port to another process, and the app quits in order: %s', async (_, env) => {
  const host = start(roadHost, env);
  expect(await host.exit).toBe(0);
  expect(host.told).toEqual(road);
  await expect.poll(host.family).toEqual([]);
});

test('the runtime in memory goes through the same steps as the real one', async () => {
  const { runtime, seen, page } = createRuntimeDouble();
  const told: Value[] = [];
  runtime.windows.onOpened((window) => {
    const hands = page(window.page);
    window.page.onLoaded(() => {
      exposeDesktop(hands.bridge());
      void playPage(hands.exposed.desktop);
    });
  });
  await walkRoad(runtime, '', (line) => told.push(line));
  await expect.poll(() => seen.services[0]).toBeDefined();
  const { parentPort } = seen.services[0]!;
  parentPort.onValue((_, [port]) => {
    port?.onValue((value) => {
      port.post(typeof value === 'number' ? 'last words' : value);
      if (typeof value === 'number') port.close();
    });
    port?.start();
  });
  parentPort.start();
  await expect.poll(() => seen.exitCode).toBe(0);
  expect(told).toEqual(road);
});

/** Starts the plain host, with a driver in its page. */
async function openPlainPage(env: NodeJS.ProcessEnv = {}) {
  const pagesPort = await freePort();
  const host = start(plainHost, { ...env, TAMB_DEV_PAGES_PORT: String(pagesPort) });
  await host.hear('loaded');
  return { host, page: await attachToPage(pagesPort) };
}

test('what a person types into a form stays out of the browser’s profile', async () => {
  const { host, page } = await openPlainPage();
  const typed = [
    'Wilhelmina Typed',
    'typed@mail.test',
    '17 Typedstreet',
    'Typedham',
    '4111 1111 1111 1111',
    '11/31',
    'typed-secret',
  ];
  for (const [index, field] of (await page.locator('input').all()).entries()) {
    await field.click();
    await page.keyboard.type(typed[index]!);
  }
  await page.getByRole('button').click();
  await page.waitForURL(/typed-secret/);
  await page.evaluate("desktop.tell('quit')");
  expect(await host.exit).toBe(0);
  expect(findTexts(host.dataFolder, [...typed, '4111111111111111'])).toEqual([]);
});

test('only the app’s own page can read the app’s addresses, not the frames in it', async () => {
  const probe = readFileSync(`${import.meta.dirname}/runtime/pages/probe.js`, 'utf8');
  const site = createServer((_, response) => response.end(`<!doctype html><script>${probe}</script>`));
  site.listen(0, '127.0.0.1');
  await once(site, 'listening');
  const { port } = site.address() as AddressInfo;
  try {
    const { page } = await openPlainPage({ OPEN_SITE: `http://localhost:${port}` });
    const inFrame = (address: string) =>
      page.evaluate(
        (src) =>
          new Promise((resolve) => {
            addEventListener('message', ({ data }) => resolve(data), { once: true });
            document.body.append(Object.assign(document.createElement('iframe'), { src }));
          }),
        address,
      );
    await page.addScriptTag({ url: '/probe.js' });
    // All but the canvas, which only a frame gets.
    expect(await page.evaluate('answeringAddresses()')).toHaveLength(5);
    expect(await inFrame(`http://localhost:${port}/`)).toEqual([]);
    expect(await inFrame(frameAddressOf('tamb-canvas://drawing', 'a'.repeat(24)))).toEqual([]);
  } finally {
    site.close();
  }
});

test('the app’s page draws no SVG images, which could freeze it, from its schemes or from outside', async () => {
  const site = createServer(({ url = '' }, response) => {
    const type = url.startsWith('/drawing') ? 'Image/SVG+xml; charset=utf-8' : 'image/gif';
    const dot = Buffer.from('R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7', 'base64');
    response.setHeader('content-type', type);
    response.end(url.startsWith('/drawing') ? '<svg xmlns="http://www.w3.org/2000/svg" width="7"/>' : dot);
  });
  site.listen(0, '127.0.0.1');
  const [proxy] = await Promise.all([startCompanyProxy(), once(site, 'listening')]);
  onTestFinished(() => {
    site.close().closeAllConnections();
    proxy.stop();
  });
  const { page } = await openPlainPage({ https_proxy: proxy.address, ...proxy.trust });
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Security.setIgnoreCertificateErrors', { ignore: true });
  const outside = behindProxy(`http://127.0.0.1:${(site.address() as AddressInfo).port}`);
  const sources = [
    `${outside}/photo`,
    `${outside}/drawing`,
    'tamb-media://image/photo',
    'tamb-media://image/drawing',
  ];
  const isDrawn = (src: string) =>
    page.evaluate(
      (address) =>
        Object.assign(new Image(), { src: address })
          .decode()
          .then(
            () => true,
            () => false,
          ),
      src,
    );
  expect(await Promise.all(sources.map(isDrawn))).toEqual([true, false, true, false]);
});

test('only requests for public images leave a page, through the user’s proxy, and the browser sends none itself', async () => {
  const asked: unknown[] = [];
  const site = createServer(({ url }, response) => {
    asked.push(url);
    response.end();
  });
  site.on('connect', ({ url }, socket) => {
    asked.push(url);
    socket.destroy();
  });
  site.listen(0, '127.0.0.1');
  await once(site, 'listening');
  const home = mkdtempSync(join(tmpdir(), 'tamb-home-'));
  onTestFinished(() => {
    site.close();
    rmSync(home, { recursive: true, force: true });
  });
  const place = `127.0.0.1:${(site.address() as AddressInfo).port}`;
  const host = start(plainHost, { HOME: home, https_proxy: `http://ada:proxy-password@${place}` });
  await host.hear('loaded');

  await host.run(`void open('http://${place}/window')`);
  await host.run(
    `Object.assign(document.createElement('a'), { href: 'data:,x', download: 'saved' }).click()`,
  );
  await host.run(`Promise.allSettled([
    fetch('http://${place}/fetched'),
    fetch('https://fetched.example/'),
    ...['https://${place}/', 'https://10.0.0.1/', 'https://printer.local/', 'https://pictures.example/'].map(
      (src) => Object.assign(new Image(), { src }).decode(),
    ),
  ])`);
  expect(await host.run('document.title')).toBe('Form');
  expect(new Set(asked)).toEqual(new Set(['pictures.example:443']));

  const knowing = host.family().filter(({ id }) => environmentOf(id).includes('proxy-password'));
  expect(knowing.map(({ id }) => id)).toEqual([host.process.pid]);
  expect(existsSync(join(host.dataFolder, 'browser/Crash Reports'))).toBe(true);
  expect(readdirSync(home, { recursive: true }).join()).not.toMatch(/saved|crdownload|Crash Reports/);
});

/** Empty for a process that has just ended. */
function environmentOf(processId: number): string {
  const read = attemptSync(() => readFileSync(`/proc/${processId}/environ`, 'utf8'));
  return read.ok ? read.value : '';
}

test('the host is asked each time the user closes the window, and can refuse', async () => {
  const pagesPort = await freePort();
  const host = start(plainHost, { TAMB_DEV_PAGES_PORT: String(pagesPort) });
  await host.hear('loaded');
  // The browser lets a page ask only once it was used, which the host sees to after each load.
  await expect.poll(() => host.run('navigator.userActivation.hasBeenActive')).toBe(true);
  // What the browser does when its close button is pressed.
  await pressClose(pagesPort);
  await host.hear('close asked');
  expect(await host.run('document.title')).toBe('Form');
  await pressClose(pagesPort);
  await host.hear('closed');
  const lines = host.told.filter((line) => typeof line === 'string');
  expect(lines).toEqual(['loaded', 'close asked', 'close asked', 'closed']);
});

test('a killed page or browser is reported and restarted, and a killed host ends all its processes', async () => {
  const host = start(plainHost);
  await host.hear('loaded');
  host.crash(/--type=renderer/);
  await host.hear('loaded', 2);
  expect(host.told).toContain('killed');
  host.crash(/^(?!.*--type=).*--remote-debugging-pipe/s);
  await host.hear('loaded', 3);
  expect(host.told).toContain('crashed');

  host.process.kill('SIGKILL');
  await expect.poll(host.family).toEqual([]);
});

test('closing a window while it loads doesn’t crash other windows', async () => {
  const host = start(plainHost);
  await host.hear('loaded');
  await host.run("desktop.tell('brief windows')");
  await host.hear('brief windows closed');
  expect(host.told).not.toContain('crashed');
});

test('the next start opens its window even if a killed host’s browser is slow to close', async () => {
  const killed = start(plainHost);
  await killed.hear('loaded');
  const browser = killed
    .family()
    .find(({ command }) => /^(?!.*--type=).*--remote-debugging-pipe/s.test(command))!;
  process.kill(browser.id, 'SIGSTOP');
  killed.process.kill('SIGKILL');
  // The browser may be gone by then, if the window has opened without waiting for it.
  setTimeout(() => attemptSync(() => process.kill(browser.id, 'SIGCONT')), 3000);
  await start(plainHost, { TAMB_DEV_DATA_DIR: killed.dataFolder }).hear('loaded');
});

test('the host notices that a window has lost the focus, even if it was in a frame', async () => {
  const host = start(plainHost);
  const isFocused = () => expect.poll(() => host.run("desktop.call('isFocused')"));
  const goToNextWindow = () => host.run("desktop.tell('next window')");
  await host.hear('loaded');
  await isFocused().toBe(true);
  await goToNextWindow();
  await isFocused().toBe(false);
  await goToNextWindow();
  await isFocused().toBe(true);
  await host.run("document.body.appendChild(document.createElement('iframe')).focus()");
  await goToNextWindow();
  await isFocused().toBe(false);
});

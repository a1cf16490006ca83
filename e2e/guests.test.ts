import { once } from 'node:events';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { gzipSync } from 'node:zlib';
import type { Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openTestDesktop, type TestDesktop } from './harness/testDesktop.ts';
import type {
  AttachedGuest,
  GuestEvent,
  GuestPartition,
  GuestRequest,
} from '../src/contracts/bridges/guestLine.ts';
import { frameAddressOf } from '../src/foundation/frames/contentFrames.ts';
import { type LocalCloud, startLocalCloud } from '../src/local-cloud/startLocalCloud.ts';
import { openTestApp } from '../src/local-cloud/testing/testApp.ts';
import { attachToPage } from './harness/attachToPage.ts';
import { freePort } from './harness/pagesPort.ts';
import { buildProgram, type RunningProgram, startProgram } from './harness/program.ts';
import { createSystemBrowser, type SystemBrowser } from './harness/systemBrowser.ts';
import { makeDataFolder } from './harness/processes.ts';
import { PATIENCE_MS, until } from './harness/until.ts';

declare const host: {
  events(): GuestEvent[];
  changeAccount(): Promise<null>;
};

const OUTSIDE = 'https://outside.example';
const HOSTILE_PAGE = `<!doctype html>
<script>first = { names: Object.keys(self).filter((name) => /tamb|bridge|host|offer/i.test(name)), alert: String(alert) }</script>
<style>a, button { display: block; padding: 8px }</style>
<a href="${OUTSIDE}/link">link</a> <a href="/away">redirect</a> <a href="mailto:a@outside.example">mail</a>
<a href="/file" download>download</a> <a href="/other">own</a> <button>nothing</button>`;

/** Serves the hostile page, compressed and with headers that forbid framing, and notes what reaches it. */
async function listen(hostname: string) {
  const heard: { path: string; cookie?: string; browser?: string }[] = [];
  let connections = 0;
  const server = createServer(({ url: path = '', headers }, response) => {
    heard.push({ path, cookie: headers.cookie, browser: headers['user-agent'] });
    if (path === '/away') return void response.writeHead(302, { location: `${OUTSIDE}/redirect` }).end();
    response.writeHead(200, {
      'content-type': 'text/html',
      'content-encoding': 'gzip',
      'x-frame-options': 'DENY',
      'content-security-policy': "object-src 'none'; frame-ancestors 'none'",
    });
    response.end(gzipSync(HOSTILE_PAGE));
  });
  server.on('connection', () => connections++);
  server.on('upgrade', ({ url: path = '', headers }, socket) => {
    heard.push({ path, cookie: headers.cookie });
    socket.destroy();
  });
  servers.push(server);
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const origin = `http://${hostname}:${(server.address() as AddressInfo).port}`;
  return { origin, heard, connections: () => connections };
}

const servers: Server[] = [];
/** Two sites, since cookies go by site. Nobody has a lease for the third. */
const [box, site, other] = await Promise.all([listen('127.0.0.1'), listen('localhost'), listen('127.0.0.1')]);
let cloud: LocalCloud;
let desktop: TestDesktop;
let program: RunningProgram;
let systemBrowser: SystemBrowser;
let page: Page;
let vncUrl = '';
let downloads = 0;

beforeAll(async () => {
  const building = buildProgram('e2e/runtime/guestHost.ts');
  [cloud, desktop] = await Promise.all([startLocalCloud(), openTestDesktop()]);
  vncUrl = (await (await openTestApp(cloud)).ensureBox()).vncUrl;
  const [port, folder] = [await freePort(), makeDataFolder()];
  systemBrowser = createSystemBrowser(folder);
  const env = { ...desktop.settings, ...systemBrowser.settings, TAMB_DEV_PAGES_PORT: String(port) };
  program = startProgram(await building, [vncUrl, box.origin, site.origin], env, folder);
  await program.hear('loaded');
  page = await attachToPage(port);
  page.setDefaultTimeout(PATIENCE_MS);
  page.on('download', () => downloads++);
});

afterAll(async () => {
  await program?.clean();
  for (const server of servers) server.close().closeAllConnections();
  await cloud?.stop();
  desktop?.close();
});

const ask = (request: GuestRequest) => page.evaluate(`host.ask(${JSON.stringify(request)})`);
const opened = () => program.told.flatMap((line) => (line as { opened?: string }).opened ?? []);

/** The newest guest covers the others. */
async function embed(url: string, partition: GuestPartition) {
  const attached = (await ask({ kind: 'attach', url, partition })) as AttachedGuest;
  const { id, src } = attached;
  await page.evaluate((attributes) => {
    document.body.append(Object.assign(document.createElement('iframe'), attributes));
  }, attached);
  const events = async () => (await page.evaluate(() => host.events())).filter((event) => event.id === id);
  await expect.poll(events).toContainEqual({ kind: 'document-ready', id });
  const frame: Frame = await until('the guest', () =>
    page.frames().find((one) => one.parentFrame()?.url() === src),
  );
  return {
    frame,
    events,
    /** Run by the host, and so without the user gesture that a driver's scripts imply. */
    run: (script: string) => ask({ kind: 'run', id, script }),
    send: (channel: string, value: boolean) => ask({ kind: 'send', id, channel, value }),
    notes: async (channel: string) =>
      (await events()).flatMap((event) =>
        event.kind === 'note' && event.channel === channel ? [event.value] : [],
      ),
    click: (text: string, how?: Parameters<Frame['click']>[1]) =>
      frame.getByText(text, { exact: true }).click({ ...how, noWaitAfter: true }),
    async remove() {
      await ask({ kind: 'end', id }).catch(() => {});
      await page.evaluate((at) => document.querySelector(`iframe[src="${at}"]`)?.remove(), src);
    },
  };
}

/** Scripts for a guest. Each ends once the browser has allowed or refused it. */
const reaches = (url: string) => `fetch('${url}', { mode: 'no-cors' }).then(() => true, () => false)`;
const opensSocket = (url: string) =>
  `new Promise((done) => (new WebSocket('${url}').onclose = () => done(null)))`;
const frames = (url: string) => `new Promise((done) => {
  document.body.append(Object.assign(document.createElement('iframe'), { src: '${url}', onload: () => done(null) }));
  setTimeout(done, 300, null);
})`;

test('only the box’s own pages get its bridge, and other pages on this computer can’t be embedded', async () => {
  const refused: [string, GuestPartition][] = [
    [OUTSIDE, 'locked-down'],
    [other.origin, 'locked-down'],
    [other.origin, 'browsing'],
    [box.origin, 'browsing'],
    ['file:///etc/passwd', 'browsing'],
  ];
  for (const [url, partition] of refused)
    expect(await ask({ kind: 'attach', url, partition }), url).toBeNull();
});

test('a guest can’t reach the bridge, the app’s pages, the clipboard or another port', async () => {
  const guest = await embed(`${box.origin}/`, 'locked-down');
  await guest.click('nothing');
  expect(await guest.run('first')).toEqual({ names: [], alert: expect.not.stringContaining('native code') });
  for (const url of [
    'https://app.tamb.invalid/guests.html',
    frameAddressOf('tamb-canvas://a', 'a'.repeat(24)),
    other.origin,
  ]) {
    expect(await guest.run(reaches(url)), url).toBe(false);
    await guest.run(frames(url));
  }
  await guest.run(opensSocket(other.origin));
  expect(await guest.run('navigator.clipboard.readText().then(() => "read", () => "refused")')).toBe(
    'refused',
  );
  expect(
    page
      .frames()
      .filter((frame) => /tamb[\w.-]*invalid/.test(frame.url()) && !frame.url().includes('tamb-guest')),
  ).toEqual([page.mainFrame()]);
  expect([other.connections(), program.told.includes('canvas served')]).toEqual([0, false]);
  await guest.remove();
});

test('a guest can’t navigate the app, download files, or open windows or programs', async () => {
  const guest = await embed(`${box.origin}/`, 'locked-down');
  const scripts = [
    `top.location = '${OUTSIDE}'`,
    `parent.location = '${OUTSIDE}'`,
    `void open('${OUTSIDE}')`,
  ];
  for (const script of [...scripts, frames('mailto:a@outside.example')]) {
    await guest.click('nothing');
    await guest.run(script).catch(() => {});
  }
  for (const text of ['download', 'mail', 'link', 'redirect']) await guest.click(text);
  await guest.click('own', { button: 'middle' });
  await guest.click('own', { modifiers: ['Shift'] });
  expect(await guest.run(`${reaches('/last')}.then(() => location.href)`)).toBe(`${box.origin}/`);
  expect(page.url()).toBe('https://app.tamb.invalid/guests.html');
  expect([opened(), systemBrowser.openedUrls(), downloads, page.context().pages().length]).toEqual([
    [],
    [],
    0,
    1,
  ]);
  expect(box.heard.map(({ path }) => path)).not.toContain('/other');
  await guest.remove();
});

test('a guest can’t take the focus from a field that the user is typing into', async () => {
  const guest = await embed(`${site.origin}/`, 'browsing');
  const typed = await page.evaluateHandle(() => document.body.appendChild(document.createElement('input')));
  await typed.focus();
  await guest.run(`document.body.append(spy = document.createElement('input')); spy.autofocus = true;
    setInterval(() => { self.focus(); spy.focus(); document.querySelector('a').focus(); spy.select(); }, 10); null`);
  await page.keyboard.type('my password', { delay: 30 });
  expect([await typed.inputValue(), await guest.run('spy.value')]).toEqual(['my password', '']);
  // Only a click of the user's gives it the keys, a moment later.
  await guest.click('nothing');
  const type = async () => {
    await page.keyboard.type('words', { delay: 30 });
    return guest.run('spy.value');
  };
  await expect.poll(type).toContain('s');
  await typed.evaluate((field) => field.remove());
  await guest.remove();
});

test('a published app stays on its origin, and each click opens at most one outside link', async () => {
  const app = await embed(`${site.origin}/`, 'browsing');
  await app.run(`open('${OUTSIDE}/unasked'); location = '${OUTSIDE}/unasked'; ${reaches('/later')}`);
  const ways = [
    () => app.click('link'),
    () => app.click('redirect'),
    () => app.click('mail'),
    async () => {
      // Called in the click itself, since it would no longer count a moment later.
      const openTwo = `open('${OUTSIDE}/first'), open('${OUTSIDE}/second')`;
      await app.run(`document.querySelector('button').onclick = () => { ${openTwo} }; null`);
      await app.click('nothing');
    },
  ];
  for (const [index, leave] of ways.entries()) {
    await leave();
    await expect.poll(() => opened().length).toBe(index + 1);
  }
  expect(await app.run('location.href')).toBe(`${site.origin}/`);
  expect(opened()).toEqual([
    `${OUTSIDE}/link`,
    `${OUTSIDE}/redirect`,
    'mailto:a@outside.example',
    `${OUTSIDE}/first`,
  ]);
  await app.click('own');
  await expect.poll(app.events).toContainEqual(expect.objectContaining({ url: `${site.origin}/other` }));
  await app.remove();
});

const STORED = `indexedDB.databases().then((all) => [localStorage.length, document.cookie, all.length])`;

test('a published app and the next account can’t see what a page of the box has stored', async () => {
  const first = await embed(`${box.origin}/`, 'locked-down');
  await first.run(`localStorage.key1 = 'kept'; document.cookie = 'session=kept';
    new Promise((done) => (indexedDB.open('kept').onsuccess = ({ target }) => done(target.result.close() ?? null)))`);
  const second = await embed(`${box.origin}/second`, 'locked-down');
  expect(await second.run(STORED)).toEqual([1, 'session=kept', 1]);

  const app = await embed(`${site.origin}/`, 'browsing');
  await app.click('nothing');
  expect(await app.run(STORED)).toEqual([0, '', 0]);
  await app.run(frames(`${box.origin}/framed`));
  await app.run(opensSocket(`${box.origin}/socket`));
  await second.run(opensSocket(`${box.origin}/own-socket`));
  expect(await app.run(reaches(other.origin))).toBe(false);
  expect(box.heard.filter(({ path }) => /framed|socket/.test(path))).toEqual([
    { path: '/socket' },
    { path: '/own-socket', cookie: 'session=kept' },
  ]);

  await page.evaluate(() => host.changeAccount());
  await expect.poll(first.events).toContainEqual(expect.objectContaining({ kind: 'gone' }));
  for (const guest of [first, second, app]) await guest.remove();
  // Several times, since the browser doesn't always know yet where a new document stores. None of them stops writing.
  for (const account of ['second', 'third', 'fourth']) {
    const next = await embed(`${box.origin}/${account}`, 'locked-down');
    expect(await next.run(STORED), account).toEqual([0, '', 0]);
    await next.run(
      `setInterval(() => { for (let key = 0; key < 50; key++) localStorage[key] = Math.random(); }); null`,
    );
    await page.evaluate(() => host.changeAccount());
    await next.remove();
  }
});

test('the app’s page can’t load images from this computer, or frame outside sites', async () => {
  const guest = await embed(`${site.origin}/`, 'browsing');
  const heard = site.heard.length;
  await page.evaluate(
    async ([image, framed]) => {
      await Object.assign(new Image(), { src: image })
        .decode()
        .catch(() => {});
      const frame = document.body.appendChild(
        Object.assign(document.createElement('iframe'), { src: framed }),
      );
      await new Promise((done) => frame.addEventListener('load', done));
      frame.remove();
    },
    [`tamb-avatar://a/?to=${other.origin.replace('http:', 'https:')}`, site.origin],
  );
  expect([other.connections(), site.heard.length]).toEqual([0, heard]);
  await guest.remove();
});

test('the box’s desktop takes input and clipboard while the user is in control, and reports its connection', async () => {
  const screen = await embed(vncUrl, 'locked-down');
  const texts = () => cloud.control.readScreen({});
  const phases = async () =>
    (await screen.notes('tamb:vnc-session')).map((note) => JSON.parse(note as string).phase);
  await expect.poll(phases).toEqual(['rfb_connect']);
  await expect.poll(() => screen.run(`document.querySelector('canvas').width`)).toBe(1280);
  expect(await screen.frame.locator('#vnc-bar').isVisible()).toBe(false);

  await page.evaluate(() => navigator.clipboard.writeText('ada@example.test'));
  await screen.send('tamb:vnc-interactive', true);
  // The e-mail field, at half the desktop's size.
  await page.mouse.click(200, 180);
  await expect
    .poll(() => screen.run(`document.querySelector('#vnc-clipboard').value`))
    .toBe('ada@example.test');
  for (const key of ['Control+v', 'ArrowLeft', 'Tab', 'Tab']) await page.keyboard.press(key);
  await page.keyboard.type('copy from the böx\n');
  await expect.poll(texts).toContain('ada@example.test');
  await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toBe('from the böx');
  expect(await screen.notes('tamb:vnc-arrow-key')).toEqual(['ArrowLeft']);

  await page.evaluate(() => navigator.clipboard.writeText('copied elsewhere'));
  const afterForgedEvents = `new Promise((done) => {
    const forge = setInterval(() => {
      for (const kind of ['focus', 'mousedown', 'visibilitychange']) document.dispatchEvent(new Event(kind, { bubbles: true }));
    }, 100);
    setTimeout(() => done(clearInterval(forge) ?? document.querySelector('#vnc-clipboard').value), 1000);
  })`;
  expect(await screen.run(afterForgedEvents)).toBe('from the böx');

  await cloud.control.disturbScreens({ kind: 'drop' });
  await expect.poll(phases).toEqual(['rfb_connect', 'rfb_disconnect', 'reconnect']);
  await cloud.control.disturbScreens({ kind: 'freeze' });
  await expect
    .poll(async () => {
      await page.keyboard.type('abc');
      return screen.notes('tamb:vnc-liveness');
    })
    .toEqual([expect.objectContaining({ phase: 'post_connect', inBytes: 0 })]);
});

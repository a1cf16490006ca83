import type { Page } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { botIds } from '../src/local-cloud/world/setup/startingIds.ts';
import { chatWindow } from './harness/chatWindow.ts';
import { askHost } from './harness/hostCalls.ts';
import { journey } from './harness/journey.ts';
import { realInput } from './harness/realInput.ts';
import { PATIENCE_MS } from './harness/until.ts';

const app = journey({ world: {}, signedIn: true, hasWindowManager: true });
const desktop = realInput(app);

async function placeWindow(page: Page, bounds: { left: number; top: number; width: number; height: number }) {
  const devtools = await page.context().newCDPSession(page);
  const { windowId } = await devtools.send('Browser.getWindowForTarget');
  await devtools.send('Browser.setWindowBounds', { windowId, bounds });
}

const placeOf = (page: Page) => page.evaluate(() => [screenX, screenY, outerWidth, outerHeight]);
const roomOf = (page: Page) => page.evaluate(() => [innerWidth, innerHeight]);

const editor = () => app.page.locator('[contenteditable="true"]');
const menuItem = (name: string) => app.page.getByRole('menuitem', { name });
const clipboardText = () => app.page.evaluate(() => navigator.clipboard.readText());

/** Places on the keyboard, named after what the American layout has there. */
const at = {
  a: 38,
  c: 54,
  d: 40,
  f: 41,
  g: 42,
  h: 43,
  i: 31,
  j: 44,
  m: 58,
  n: 57,
  o: 32,
  p: 33,
  s: 39,
  t: 28,
};
const browserChords = [
  ...[at.d, at.g, at.h, at.j, at.n, at.o, at.p, at.s, at.t].map((place) => `ctrl+${place}`),
  ...[at.a, at.c, at.i, at.j, at.m, at.n, at.p].map((place) => `ctrl+shift+${place}`),
  ...['shift+Escape', 'F1', 'F3', 'F7', 'F10', `alt+${at.f}`, `alt+shift+${at.i}`, 'ctrl+shift+Delete'],
];

test('the window wears the app’s name and icon', async () => {
  await expect.poll(desktop.describeActiveWindow).toContain('WM_CLASS(STRING) = "orvo-bot", "Orvo Bot"');
  await expect.poll(desktop.describeActiveWindow).toContain('_NET_WM_ICON(CARDINAL) = 128 wide');
});

test.each([
  ['ru', 'ыы'],
  ['us', 'ss'],
])('browser shortcuts do nothing, and editing shortcuts work: layout %s', async (layout, typed) => {
  const { page } = app;
  await desktop.useLayout(layout);
  const windows = await desktop.shownWindows();
  // Content that stops a key's propagation mustn't let the browser have the key.
  await page.evaluate(() => {
    const field = Object.assign(document.createElement('input'), { id: 'field' });
    field.style.cssText = 'position: fixed; inset: 80px auto auto 400px; z-index: 50';
    field.addEventListener('keydown', (event) => event.stopPropagation());
    document.getElementById('field')?.remove();
    document.body.append(field);
  });
  await desktop.click(page.locator('#field'), 'left');
  // Anything that the browser opens takes the keys that follow.
  await desktop.press(...browserChords, `${at.s}`, ...[at.a, at.c].map((place) => `ctrl+${place}`));
  await desktop.press('End', 'shift+Insert');
  await expect.poll(() => page.locator('#field').inputValue()).toBe(typed);
  // Comes last, since the app's own find takes the focus.
  await desktop.press(`ctrl+${at.f}`, 'Escape');
  expect(await desktop.shownWindows()).toEqual(windows);
});

test('a right click opens the app’s own menu for text, and never the browser’s', async () => {
  const { page, chat } = app;
  const windows = await desktop.shownWindows();
  const field = page.locator('#field');
  await field.fill('Taken along');
  await field.evaluate((element) => element.addEventListener('blur', () => element.remove()));
  await desktop.click(field, 'right');
  await menuItem('Select all').click();
  await desktop.click(field, 'right');
  await menuItem('Cut').click();
  await expect.poll(clipboardText).toBe('Taken along');
  expect(await field.inputValue()).toBe('');
  await desktop.click(field, 'right');
  await menuItem('Paste').click();
  await expect.poll(() => field.inputValue()).toBe('Taken along');
  await desktop.press('x');
  await expect.poll(() => field.inputValue()).toBe('Taken alongx');
  await desktop.press('ctrl+z');
  await expect.poll(() => field.inputValue()).toBe('Taken along');

  await chat.botRow('Box Bot').click();
  await desktop.click(editor(), 'right');
  await menuItem('Paste').click();
  await expect.poll(() => editor().innerText()).toBe('Taken along');
  // If the next menu opened under the pointer, that would choose an item, too.
  await desktop.move({ x: 0, y: 0 });
  await desktop.press('ctrl+a', 'shift+F10');
  await menuItem('Cut').waitFor();
  // Until the menu has the focus, the keys are the editor's. Its item gets it a moment after the key.
  await page.locator('[role="menu"]:focus-within').waitFor();
  await desktop.press('Down');
  await menuItem('Cut').and(page.locator(':focus')).waitFor();
  await desktop.press('Return');
  await expect.poll(async () => (await editor().innerText()).trim()).toBe('');

  await page.evaluate(() => {
    const link = Object.assign(document.createElement('a'), {
      href: 'https://site.example/',
      target: '_blank',
    });
    link.style.cssText = 'position: fixed; inset: 80px auto auto 400px; z-index: 50; user-select: text';
    link.append('A link');
    document.body.append(link);
  });
  const link = page.getByRole('link', { name: 'A link' });
  const opened = app.openedUrls();
  await desktop.click(link, 'right');
  await link.selectText();
  await desktop.click(link, 'right');
  await menuItem('Copy').click();
  await expect.poll(clipboardText).toBe('A link');
  expect(await desktop.shownWindows()).toEqual(windows);
  expect(app.openedUrls()).toEqual(opened);
});

test('a worker can start after the page has had a frame, and every document has the content policy', async () => {
  const answers = await app.page.evaluate(async () => {
    const frame = Object.assign(document.createElement('iframe'), { srcdoc: 'Frame' });
    await new Promise((resolve) => document.body.appendChild(frame).addEventListener('load', resolve));
    const worker = new Worker(URL.createObjectURL(new Blob(['postMessage("started")'])));
    return Promise.all([
      new Promise((resolve) => worker.addEventListener('message', ({ data }) => resolve(data))),
      fetch('/w/blank').then(({ headers }) => headers.get('content-security-policy')),
    ]);
  });
  expect(answers).toEqual([
    'started',
    expect.stringMatching(/connect-src [^;*]+ ws:\/\/127.0.0.1:\d+ wss: ws:\/\/127.0.0.1:\*;/),
  ]);
});

test('no signal opens a debugger in the host or the coordinator', async () => {
  const ours = () => app.family().filter(({ command }) => /boot\.js|coordinator\.js/.test(command));
  const before = ours();
  expect(before).toHaveLength(2);
  for (const { id } of before) process.kill(id, 'SIGUSR1');
  await app.chat.send('Still there?');
  await app.chat.said('Box Bot', 'Still there?').waitFor();
  expect(ours()).toEqual(before);
  expect(app.installation.log.text()).not.toMatch(/debugger|inspector/i);
});

test('shortcuts in a Bot’s own window zoom and reload only that window', async () => {
  const room = await roomOf(app.page);
  const [own] = await Promise.all([
    app.page.context().waitForEvent('page'),
    askHost(app.page, 'openChatPopout', { agentId: botIds.box, at: null }),
  ]);
  await own.getByRole('log').waitFor();
  for (let step = 0; step < 3; step++) await own.keyboard.press('Control+Equal');
  await expect.poll(() => roomOf(own)).toEqual([400, 554]);
  const isReloaded = own.waitForEvent('load');
  await own.keyboard.press('Control+r');
  await isReloaded;
  expect(await roomOf(app.page)).toEqual(room);
  await own.close();
});

test('a search begun in a Bot’s own window opens in the main one, and its text doesn’t go into the prompt', async () => {
  const [own] = await Promise.all([
    app.page.context().waitForEvent('page'),
    askHost(app.page, 'openChatPopout', { agentId: botIds.box, at: null }),
  ]);
  const there = chatWindow(own);
  // A driver has its pages believe that they never lose the keyboard.
  const devtools = await own.context().newCDPSession(own);
  await devtools.send('Emulation.setFocusEmulationEnabled', { enabled: false });
  await there.field.click();
  await expect.poll(desktop.activeWindowTitle).toBe('Box Bot');
  await desktop.press('ctrl+k', 'c', 'a', 'b', 'i', 'n');
  // Keys that come just as the desktop turns from one window to the other reach neither.
  await app.chat.palette.getByRole('combobox').waitFor();
  await expect.poll(desktop.activeWindowTitle).toBe('Orvo Bot');
  expect(await there.draft()).toBe('');
  await desktop.press('Escape');
  await own.close();
});

test('a page that has crashed takes keys again as soon as it is back', async () => {
  await app.chat.botRow('Box Bot').click();
  await app.chat.field.click();
  app.crash(/--type=renderer/);
  // A driver that attaches while the page is still gone may wait forever.
  await vi.waitFor(
    async () => {
      await app.attach();
      await app.chat.field.waitFor({ timeout: 2000 });
    },
    { timeout: PATIENCE_MS },
  );
  await desktop.press('o', 'n');
  await expect.poll(app.chat.draft).toBe('on');
});

test('shortcuts zoom, reload and quit, and the next start opens the window where it was', async () => {
  const { page } = app;
  await placeWindow(page, { left: 140, top: 90, width: 960, height: 600 });
  await expect.poll(() => roomOf(page)).toEqual([960, 600]);

  for (let step = 0; step < 2; step++) await page.keyboard.press('Control+Equal');
  await expect.poll(() => roomOf(page)).toEqual([800, 500]);
  // A page that is zoomed doesn't notice by itself that its window changes.
  await placeWindow(page, { left: 140, top: 90, width: 1080, height: 720 });
  await expect.poll(() => roomOf(page)).toEqual([900, 600]);

  // The browser may drop a key that comes just after its window has changed. People press again.
  await vi.waitFor(
    async () => {
      const isReloaded = page.waitForEvent('load', { timeout: 5000 });
      await page.keyboard.press('Control+r');
      await isReloaded;
    },
    { timeout: PATIENCE_MS },
  );
  expect(await roomOf(page)).toEqual([900, 600]);

  // Content in a frame of its own process gets the keys, and mustn't keep them from the host.
  await page.evaluate(async () => {
    const frame = Object.assign(document.createElement('iframe'), { srcdoc: '<input autofocus>' });
    frame.sandbox.add('allow-scripts');
    // Covers the app, which may still be loading after the reload.
    frame.style.cssText = 'position: fixed; inset: 0; z-index: 1000';
    document.body.append(frame);
  });
  await page.frameLocator('iframe').locator('input').click();
  await page.keyboard.press('Control+0');
  await expect.poll(() => roomOf(page)).toEqual([1080, 720]);

  // The driver loses its page along with the app.
  await page.keyboard.press('Control+q').catch(() => {});
  expect(await app.process.exit).toEqual([0, null]);
  await app.start();
  await expect.poll(() => placeOf(app.page)).toEqual([140, 90, 1080, 720]);
});

import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { PANEL_WIDTH } from '../src/contracts/bridges/panelMeasures.ts';
import { accessibilityFaults } from './harness/accessibilityFaults.ts';
import { journey } from './harness/journey.ts';
import { realInput } from './harness/realInput.ts';
import { PATIENCE_MS, until } from './harness/until.ts';

const app = journey({
  world: {},
  signedIn: true,
  hasWindowManager: true,
  size: { width: 1000, height: 700 },
});
const desktop = realInput(app);
const pages = () => app.page.context().pages();

async function pageOf(name: 'panel' | 'capture'): Promise<Page> {
  const find = () => pages().find((page) => page.url().includes(`/${name}/`));
  await expect.poll(find, { timeout: PATIENCE_MS }).toBeDefined();
  return find()!;
}

/** Null until the page is visible. */
const placeOf = (page: Page) =>
  page.evaluate(() => (document.hidden ? null : [screenX, screenY, innerWidth, innerHeight]));

const mount = async () => {
  // While the list loads, its rows move.
  await app.chat.botRow('Server Bot').click();
  await app.page.getByText('Hello, I’m Server Bot').waitFor();
  await app.chat.botRow('Server Bot').click({ button: 'right' });
  await app.page.getByRole('menuitem', { name: 'Mount on Desktop' }).click();
};

async function dropFile(panel: Page, name: string): Promise<void> {
  const path = join(app.installation.computerRoot, name);
  writeFileSync(path, 'Seven boats.');
  // Until its window is visible, the page is far larger, and the place to drop a file is elsewhere.
  await panel.waitForFunction((width) => innerWidth <= width, PANEL_WIDTH);
  const devtools = await panel.context().newCDPSession(panel);
  const data = { items: [], files: [path], dragOperationsMask: 1 };
  for (const type of ['dragEnter', 'drop'] as const)
    await devtools.send('Input.dispatchDragEvent', { type, x: 20, y: 20, data });
  await panel.getByRole('list', { name: 'Attachments' }).getByTitle(name).waitFor();
}

test('a Bot on the desktop can be dragged to a corner, and is there after a restart or a lost screen', async () => {
  await mount();
  let panel = await pageOf('panel');
  await expect.poll(() => placeOf(panel), { timeout: PATIENCE_MS }).toEqual([1520, 920, 56, 56]);
  await expect.poll(desktop.activeWindowTitle).toBe('Orvo Bot');

  const drag = async () => {
    // The desktop may show the panel a moment later than the page believes.
    await desktop.drag({ x: 1540, y: 940 }, { x: 1240, y: 740 });
    return placeOf(panel);
  };
  await expect.poll(drag, { interval: 500, timeout: PATIENCE_MS }).toEqual([1220, 720, 56, 56]);
  await desktop.drag({ x: 1240, y: 740 }, { x: 1590, y: 5 });
  await expect.poll(() => placeOf(panel), { timeout: PATIENCE_MS }).toEqual([1544, 0, 56, 56]);
  // The panel is there before the mouse button is released, which saves the position.
  const kept = () => readFileSync(join(app.dataFolder, 'panel-position.json'), 'utf8');
  await expect.poll(kept, { timeout: PATIENCE_MS }).toContain('1544');
  await app.quit();
  await desktop.renameWindowManager('KWin');
  await app.start();
  panel = await pageOf('panel');
  await expect.poll(() => placeOf(panel), { timeout: PATIENCE_MS }).toEqual([1544, 0, 56, 56]);

  // Plasma shows only windows of this type over a full-screen one, but also puts them over every notice.
  for (const type of ['CRITICAL_NOTIFICATION', 'NORMAL']) {
    await desktop.pressInOldest('F11');
    await expect.poll(desktop.newestWindowType, { timeout: PATIENCE_MS }).toBe(type);
  }

  await desktop.loseLargeScreen();
  await expect.poll(() => placeOf(panel), { timeout: PATIENCE_MS }).toEqual([968, 0, 56, 56]);
  await desktop.regainLargeScreen();
  await expect.poll(() => placeOf(panel), { timeout: PATIENCE_MS }).toEqual([1544, 0, 56, 56]);
});

test('unsent text in the panel survives a crash, and each Bot keeps its own', async () => {
  let panel = await pageOf('panel');
  const field = () => panel.getByRole('textbox', { includeHidden: true });
  await panel.getByRole('button', { name: 'Open composer' }).click();
  await field().fill('Half a thought');
  const kept = () => readFileSync(join(app.dataFolder, 'panel-words.json'), 'utf8');
  await expect.poll(kept, { timeout: PATIENCE_MS }).toContain('Half a thought');
  app.crash(/boot\.js/);
  await until('the app to end', () => app.family().length === 0 || undefined);
  await app.start();
  panel = await pageOf('panel');
  await panel.getByRole('button', { name: 'Open composer' }).click();
  const expectWords = (words: string) =>
    expect.poll(() => field().inputValue(), { timeout: PATIENCE_MS }).toBe(words);
  await expectWords('Half a thought');

  const turnTo = async (name: string) => {
    await panel.getByRole('button', { name: 'Open composer' }).click({ button: 'right' });
    await panel.getByRole('menuitemradio', { name }).click();
    await panel.getByRole('textbox', { name, includeHidden: true }).waitFor({ state: 'attached' });
  };
  await turnTo('Box Bot');
  await expectWords('');
  await turnTo('Server Bot');
  await expectWords('Half a thought');
  await panel.getByRole('button', { name: 'Open composer', expanded: false }).click();
  await field().fill('');
  await panel.keyboard.press('Escape');
});

test('an unsent file survives closing the panel and the app, until it is removed', async () => {
  let panel = await pageOf('panel');
  await panel.getByRole('button', { name: 'Open composer' }).waitFor();
  await dropFile(panel, 'quay.txt');
  await panel.getByRole('button', { name: 'Open composer' }).click({ button: 'right' });
  // The panel may be gone before the driver hears that it has clicked.
  await panel
    .getByRole('menuitem', { name: 'Unmount from Desktop' })
    .click()
    .catch(() => {});
  await expect.poll(() => pages().length, { timeout: PATIENCE_MS }).toBe(1);
  await app.quit();
  await app.start();
  await mount();
  panel = await pageOf('panel');
  await panel.getByRole('button', { name: 'Open composer' }).click();
  await panel.getByTitle('quay.txt').hover();
  await panel.getByRole('button', { name: 'Remove quay.txt' }).click();
  await expect
    .poll(() => readdirSync(join(app.dataFolder, 'staged-attachments')), { timeout: PATIENCE_MS })
    .toEqual([]);
  await panel.keyboard.press('Escape');
});

test('a prompt from the panel, with a file and a capture, is sent once even while the main window loads', async () => {
  const panel = await pageOf('panel');
  await panel.getByRole('button', { name: 'Open composer' }).waitFor();
  await dropFile(panel, 'harbour.txt');
  expect(await accessibilityFaults(panel)).toEqual([]);

  await panel.getByRole('button', { name: 'Capture a window or region' }).click();
  const overlay = await pageOf('capture');
  await overlay.getByText('Drag to select an area').waitFor();
  await overlay.mouse.move(100, 100);
  await overlay.mouse.down();
  await overlay.mouse.move(300, 200);
  // The overlay may be gone before the driver hears that the button is up.
  await overlay.mouse.up().catch(() => {});
  await panel.getByTitle(/^Capture .*\.png$/).waitFor();

  await panel.getByRole('textbox').fill('Look at this');
  const reloaded = app.page.reload();
  await panel.getByRole('textbox').press('Enter');
  await reloaded;
  await app.chat.botRow('Server Bot').click();
  await app.chat.said('You', 'Look at this').waitFor();
  await app.page.getByRole('log').getByText('harbour.txt').waitFor();
  await panel.keyboard.press('Escape');
  await panel.getByRole('button', { name: 'Open composer', expanded: false }).click();
  // Two, since the Bot repeats the prompt.
  await expect.poll(() => panel.getByText('Look at this').count(), { timeout: PATIENCE_MS }).toBe(2);
  expect(await app.chat.said('You', 'Look at this').count()).toBe(1);
});

test('signing out removes the Bot from the desktop', async () => {
  await app.chat.chooseInAccountMenu('Sign out');
  await expect.poll(() => pages().length, { timeout: PATIENCE_MS }).toBe(1);
});

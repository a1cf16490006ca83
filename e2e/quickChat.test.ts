import { once } from 'node:events';
import { afterAll, expect, test } from 'vitest';
import { spawnAttached } from '../scripts/system/spawnAttached.ts';
import { openDesktopDisplay } from '../src/desktop-runtime/chromium/x11/desktopDisplay.ts';
import { copyPicture } from './harness/copyPicture.ts';
import { journey } from './harness/journey.ts';
import { realInput } from './harness/realInput.ts';

const app = journey({ world: {}, signedIn: true, hasWindowManager: true });
const desktop = realInput(app);

const KEYS = 'ctrl+alt+space';
const OTHER = 'Another application';
let other: ReturnType<typeof spawnAttached> | undefined;
afterAll(() => other?.kill());

/** It takes the focus as it opens. An earlier one is closed first, so that the two aren't confused. */
async function openOther() {
  if (other?.kill()) await once(other, 'exit');
  const env = { ...process.env, ...app.installation.desktop };
  other = spawnAttached('xmessage', ['-title', OTHER, 'Hello'], { env, stdio: 'ignore' });
  await once(other, 'spawn');
}

const setting = (page = app.page) =>
  page.getByRole('switch', { name: 'Open Quick Chat with a keyboard shortcut' });
const write = (words: string) =>
  desktop.press(...Array.from(words, (letter) => (letter === ' ' ? 'space' : letter)));

/** Calls Quick Chat from the other application, which must have the focus. */
async function callQuickChat(keys = KEYS) {
  await expect.poll(desktop.activeWindowTitle).toBe(OTHER);
  // The keys do nothing until the app has registered them. Pressed again too soon, they close the window that is just
  // opening.
  let nextPressMs = 0;
  const call = async () => {
    const title = await desktop.activeWindowTitle();
    if (title === OTHER && performance.now() >= nextPressMs) {
      await desktop.press(keys);
      nextPressMs = performance.now() + 3000;
    }
    return title;
  };
  await expect.poll(call, { interval: 200 }).toBe('Orvo Bot');
}

/**
 * Keys can be lost while the desktop switches windows, so they are pressed again if the window stays. Quick Chat's own
 * is in front for a moment as it opens, still without a title, and doesn't count.
 */
async function leaveWindow(keys: string, { from = 'Orvo Bot', to = OTHER } = {}) {
  let nextPressMs = 0;
  const leave = async () => {
    const title = await desktop.activeWindowTitle();
    if (title === from && performance.now() >= nextPressMs) {
      await desktop.pressIn(title, keys);
      nextPressMs = performance.now() + 10_000;
    }
    return title;
  };
  await expect.poll(leave, { interval: 200 }).toBe(to);
}
const closeWindow = () => leaveWindow('alt+F4');

async function expectOnce(prompt: string) {
  await app.chat.said('Server Bot', prompt).waitFor();
  await expect.poll(() => app.chat.said('You', prompt).count()).toBe(1);
  expect(await app.chat.said('Server Bot', prompt).count()).toBe(1);
}

test('Quick Chat sends a prompt to the main Bot, and returns the focus to the other application', async () => {
  await app.chat.botRow('Server Bot').waitFor();
  await app.page.keyboard.press('Control+,');
  await setting().click();
  await app.page.getByRole('button', { name: 'Change shortcut' }).waitFor();
  await app.page.keyboard.press('Escape');
  await app.chat.botRow('Server Bot').click();
  await copyPicture(app.page);
  await openOther();

  await callQuickChat();
  await write('never sent');
  await leaveWindow(KEYS);
  await callQuickChat();
  await write('from afar');
  await desktop.press('Tab', 'Return');
  await expect.poll(desktop.activeWindowTitle).toBe('Open Files');
  await leaveWindow('Escape', { from: 'Open Files', to: 'Orvo Bot' });
  const quickChat = app.page.context().pages().at(-1)!;
  // The caret comes back a moment after the window.
  await quickChat.locator('textarea:focus').waitFor();
  await quickChat.locator('textarea').click({ button: 'right' });
  await quickChat.getByRole('menuitem', { name: 'Paste' }).click();
  // The browser fetches pasted content in its own time, and keys pressed at once would overtake it.
  await quickChat.getByTitle('image.png').waitFor();
  await desktop.press('Return');
  await expectOnce('from afar');
  await app.page.getByRole('log').locator('img').waitFor();
  await expect.poll(desktop.activeWindowTitle).toBe(OTHER);
  expect(await app.chat.said('You', 'never sent').count()).toBe(0);
});

test('a Quick Chat prompt written offline shows in the main window, and is sent once after a restart', async () => {
  await app.cloud.control.setReachable({ isReachable: false });
  await callQuickChat();
  await write('no network');
  await desktop.press('Return');
  await app.chat.said('You', 'no network').waitFor();
  await app.quit();
  await app.cloud.control.setReachable({ isReachable: true });
  await app.start();
  // Until then, the main window may come forward, and would take what is written.
  await app.process.settled;
  await openOther();
  await callQuickChat();
  await write('just started');
  await desktop.press('Return');
  await expectOnce('no network');
  await expectOnce('just started');
  await expect.poll(desktop.activeWindowTitle).toBe(OTHER);
});

test('with Quick Chat on, closing the main window only hides it, and Quick Chat can bring it back', async () => {
  await app.page.bringToFront();
  await expect.poll(desktop.activeWindowTitle).toBe('Orvo Bot');
  const window = await desktop.activeWindow();
  // A page under a driver always believes that it is visible.
  const isShown = () => desktop.isInSight(window);
  await app.chat.botRow('Box Bot').click();
  await closeWindow();
  await expect.poll(isShown).toBe(false);
  await callQuickChat();
  // Past the button for files.
  await desktop.press('Tab', 'Tab', 'Return');
  await expect.poll(isShown).toBe(true);
  await app.page.getByRole('textbox', { name: 'Message Server Bot' }).waitFor();
});

test('a shortcut that another program uses is reported as taken, and another can be recorded', async () => {
  const { page } = app;
  const program = openDesktopDisplay({ ...process.env, ...app.installation.desktop });
  await page.keyboard.press('Control+,');
  await setting().click();
  await page.getByRole('button', { name: 'Change shortcut' }).waitFor({ state: 'detached' });
  let calledAt: unknown;
  const answer = () => void (calledAt = program.cursor());
  await expect.poll(() => program.shortcuts!.take('Control+Alt+Space', answer)).toBe(true);
  await setting().click();
  await page.getByText('Another app is using this shortcut. Choose a different one.').waitFor();
  const place = { x: 1500, y: 20 };
  await desktop.move(place);
  await desktop.press(KEYS);
  await expect.poll(() => calledAt).toEqual(place);

  await page.getByRole('button', { name: 'Change shortcut' }).click();
  await page.keyboard.press('j');
  await page.getByText('Use Ctrl, Alt or Super together with another key').waitFor();
  await page.keyboard.press('Control+Shift+F7');
  await page.getByText('F7').waitFor();
  await page.getByText('Another app is using this shortcut').waitFor({ state: 'detached' });
});

test('closing the window early keeps the shortcut working, and with the shortcut off it quits the app', async () => {
  await app.quit();
  await app.start();
  await app.chat.botRow('Box Bot').waitFor();
  await expect.poll(desktop.activeWindowTitle).toBe('Orvo Bot');
  await closeWindow();
  await callQuickChat('ctrl+shift+F7');
  // Quick Chat's window has the same title as the one that comes next.
  await leaveWindow('Escape');
  const next = await app.installation.launch();
  await next.exit;
  await expect.poll(desktop.activeWindowTitle).toBe('Orvo Bot');
  // The main window may be a new one, and Quick Chat's is there too.
  await app.attach();
  const pages = app.page.context().pages();
  const page = await Promise.any(
    pages.map(async (one) => {
      await one.getByRole('navigation').waitFor();
      return one;
    }),
  );
  await page.keyboard.press('Control+,');
  await setting(page).click();
  await page.getByRole('button', { name: 'Change shortcut' }).waitFor({ state: 'detached' });
  await closeWindow();
  await app.process.exit;
});

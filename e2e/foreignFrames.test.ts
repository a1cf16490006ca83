import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';
import { journey } from './harness/journey.ts';
import { until } from './harness/until.ts';

const app = journey({
  world: 'everyday',
  signedIn: true,
  // What hostile pages try, and a drawing that is broken.
  expects: [
    /outside\.example|content security policy|violates the|framing|sandboxed|permissions policy/i,
    /autofocusing|ERR_ACCESS_DENIED|drawRain/,
  ],
});

const SEED_LIST = 'https://seeds.example/list';

/** All but the sign-in page, which was opened first. */
const openedLinks = () => app.openedUrls().slice(1);

/** Opens it from a button in a frame, which hears the key first. */
async function openPaletteFrom(button: Locator) {
  await button.press('Control+k');
  await app.chat.palette.waitFor();
  await app.page.keyboard.press('Escape');
  await app.chat.palette.waitFor({ state: 'detached' });
}

const frameOf = (scheme: string) =>
  until('the frame', () => app.page.frames().findLast((frame) => frame.url().includes(scheme)));

test('a connector’s app can act only after the user has pressed something in it', async () => {
  await app.chat.botRow('Juniper').click();
  await app.chat.send('app');
  const frame = await frameOf('tamb-mcp-app');
  await frame.getByText('Press something in the app first.').waitFor();
  // Not a click, which could miss the frame while it moves.
  await frame.getByRole('button', { name: 'Count a packet' }).press('Enter');
  await frame.getByText('That makes 1.').waitFor();
  await app.chat.turnEnds();
  await frame.getByRole('button', { name: 'Seed list' }).press('Enter');
  await expect.poll(openedLinks).toEqual([SEED_LIST]);
  await openPaletteFrom(frame.getByRole('button', { name: 'Count a packet' }));

  // If the button took the keys, each space would press it again.
  await app.chat.field.fill('My own');
  await frame.getByRole('button', { name: 'Count a packet' }).click();
  await frame.getByText('That makes 2.').waitFor();
  await app.page.keyboard.type(' words go on');
  expect(await app.chat.draft()).toBe('My own words go on');
  await frame.getByText('That makes 2.').waitFor();
  await frame.evaluate(() => {
    document.body.insertAdjacentHTML('beforeend', '<div role="button">A card <input></div>');
    // Boards don't start a drag with a press whose default was prevented.
    addEventListener('mousedown', (press) => press.defaultPrevented && document.body.append('Used'), true);
  });
  await frame.getByRole('textbox').click();
  await app.page.keyboard.type('Its field');
  expect(await frame.getByRole('textbox').inputValue()).toBe('Its field');

  // With an empty prompt, the keys stay with the frame.
  await app.chat.field.fill('');
  await frame.getByRole('button', { name: 'Count a packet' }).click();
  await frame.getByText('That makes 3.').waitFor();
  expect(await frame.getByText('Used').count()).toBe(0);
  await frame.locator('button:focus').press('Space');
  await frame.getByText('That makes 4.').waitFor();
});

test('a drawing keeps its state when it is enlarged, and a broken one can be retried', async () => {
  await app.chat.send('visual');
  const frame = await frameOf('tamb-visualization');
  // The card shrinks to the drawing meanwhile, and a click could miss.
  await frame.getByRole('button', { name: 'Beans' }).press('Enter');
  await frame.getByRole('button', { name: 'Beans', pressed: true }).waitFor();
  await openPaletteFrom(frame.getByRole('button', { name: 'Beans', pressed: true }));
  await app.page.getByRole('button', { name: 'Enlarge' }).click();
  await app.page.getByRole('dialog', { name: 'Harvest' }).waitFor();
  await frame.getByRole('button', { name: 'Beans', pressed: true }).press('Escape');
  await app.page.getByRole('dialog', { name: 'Harvest' }).waitFor({ state: 'detached' });
  // A reloaded drawing would have lost the press. The frame is laid out only a moment after it has moved back.
  await frame.getByRole('button', { name: 'Beans', pressed: true }).waitFor();

  await app.chat.send('visual broken');
  const reason = app.page.getByText('drawRain is not defined');
  await reason.waitFor();
  // The next try can fail so fast that only a new element shows it.
  const first = await reason.elementHandle();
  await app.page.getByRole('button', { name: 'Retry' }).click();
  await first?.waitForElementState('hidden');
  await reason.waitFor();
});

test.each([
  ['app hostile', 'tamb-mcp-app'],
  ['visual hostile', 'tamb-visualization'],
])('nothing gets out of “%s”, and what the user types stays in the app', async (prompt, scheme) => {
  const address = app.page.url();
  const before = new Set(app.page.frames());
  const newFrame = () =>
    until('a new frame', () =>
      app.page.frames().find((one) => one.url().includes(scheme) && !before.has(one)),
    );
  await app.chat.send(prompt);
  await newFrame();
  await app.chat.field.pressSequentially('my own words', { delay: 150 });
  const frame = await newFrame();
  await frame.getByText(/got out\.$/).waitFor();
  expect(await frame.locator('#out li').allTextContents()).toEqual([]);
  expect(await app.chat.draft()).toBe('my own words');
  expect([app.page.url(), app.page.context().pages().length]).toEqual([address, 1]);
  expect(openedLinks()).toEqual([SEED_LIST]);
});

test('an HTML file opens as a page without network access, and its source can be shown', async () => {
  const { page, chat } = app;
  const opened = async (prompt: string, name: string) => {
    await chat.send(`file ${prompt}`);
    await page.locator('.tamb-file-chip', { hasText: name }).last().press('Enter');
    return page.getByRole('dialog', { name });
  };
  const tides = await opened('page', 'Tides.html');
  const frame = await frameOf('tamb-html-preview');
  await frame.getByRole('button', { name: 'Sunday' }).press('Enter');
  await frame.getByText('Sunday: low water at 13:26').waitFor();
  await tides.getByRole('radio', { name: 'Source' }).click();
  await tides.getByText('<!doctype html>').waitFor();
  await tides.getByRole('radio', { name: 'Preview' }).click();
  const again = await until('a new frame', () =>
    page.frames().find((one) => one.url().includes('tamb-html-preview') && one !== frame),
  );
  await again.getByRole('button', { name: 'Sunday' }).focus();
  // The frame goes with the dialog, and may take the driver's answer along.
  void page.keyboard.press('Escape').catch(() => {});
  await tides.waitFor({ state: 'detached' });

  const hostile = await opened('page hostile', 'Free tickets.html');
  await hostile.getByText('come from the internet').waitFor();
  const stranger = await frameOf('tamb-html-preview');
  await stranger.getByText(/got out\.$/).waitFor();
  expect(await stranger.locator('#out li').allTextContents()).toEqual([]);
  expect([page.context().pages().length, openedLinks()]).toEqual([1, [SEED_LIST]]);
});

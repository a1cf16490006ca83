import { globSync } from 'node:fs';
import { basename } from 'node:path';
import { beforeAll, expect, test } from 'vitest';
import { accessibilityFaults } from './harness/accessibilityFaults.ts';
import { galleryJourney } from './harness/galleryJourney.ts';
import { pressAnotherKey } from './harness/goByKeys.ts';
import { frames } from './harness/paintedFrames.ts';

const { app, visit, turnTo } = galleryJourney();

const sections = globSync('src/renderer/**/*.gallery.tsx').map((file) => basename(file, '.gallery.tsx'));

const paintIn = (theme: string) =>
  app.page.evaluate((one) => (document.documentElement.dataset.theme = one), theme);

beforeAll(() => visit('Button'));

test.each(sections.sort())('%s is accessible in both themes', async (section) => {
  await paintIn('dark');
  await turnTo(section);
  expect(await accessibilityFaults(app.page)).toEqual([]);
  // The other theme differs in its colours alone.
  await paintIn('light');
  expect(await accessibilityFaults(app.page, ['color-contrast'])).toEqual([]);
});

/** What the next key is for: the element with the focus, or the row that a search field has marked. */
const placeOfKeyboard = () =>
  app.page.evaluate(() => {
    const focused = document.activeElement!;
    const marked = document.getElementById(focused.getAttribute('aria-activedescendant') ?? '');
    const place = (marked ?? focused) as HTMLElement;
    return place.ariaLabel ?? place.innerText.trim().split('\n')[0];
  });

const field = 'Search menu items';
const walks: { what: string; section: string; start: string; steps: [keys: string, place: string][] }[] = [
  {
    what: 'menus, their submenus and filters',
    section: 'menu',
    start: 'Colour',
    steps: [
      ['Escape', 'Colour'],
      ['Escape', 'Actions'],
      ['Enter', 'Pin'],
      ['End', 'Delete'],
      ['c', 'Colour'],
      ['ArrowRight', 'Search…'],
      ['r e', 'Green'],
      ['ArrowDown Enter', 'Red'],
      ['Escape', 'Colour'],
      ['Control+n', 'Move to'],
      ['ArrowRight', field],
      ['g a r', 'Garden'],
      ['ArrowLeft ArrowLeft ArrowLeft', 'Garden'],
      ['ArrowLeft', 'Move to'],
      ['Escape', 'Actions'],
      ['Tab Enter', 'New note'],
      ['ArrowDown End', 'More'],
      ['ArrowRight', 'Export'],
      ['ArrowLeft Escape', 'Notes'],
      ['Tab Shift+F10', 'Message'],
      ['ArrowDown', 'Reply'],
      ['Escape', 'Right-click me'],
    ],
  },
  {
    what: 'search menus, short and long',
    section: 'searchMenu',
    start: field,
    steps: [
      ['Escape', 'Add member'],
      ['Enter', field],
      ['r', 'Juniper'],
      ['ArrowDown ArrowDown', 'Mira'],
      ['Tab', 'About Mira'],
      ['ArrowDown', 'Mira'],
      ['Enter', 'Add member Mira'],
      ['Tab Enter', 'Town 700'],
      ['ArrowDown ArrowDown ArrowDown', 'Town 704'],
      ['End', 'Town 1000'],
      ['Tab', 'Settings'],
      ['Enter ArrowDown Space', 'Notifications'],
      ['Tab', 'Stop'],
      ['Escape', 'Settings'],
    ],
  },
  {
    what: 'a dialog over a popover, and a select in a dialog',
    section: 'Dialog',
    start: 'Coast',
    steps: [
      ['Escape', 'Move'],
      ['Tab Enter', 'Delete'],
      ['Enter', 'Keep'],
      ['Tab', 'Delete'],
      ['Tab', 'Keep'],
      ['Escape', 'Delete'],
      ['Escape', 'Options'],
      ['Shift+Tab Enter', 'Coast'],
      ['Tab Tab Tab', 'Copies'],
      ['Enter', 'Keep no copy'],
      ['ArrowDown', 'Keep a copy'],
      ['Escape', 'Copies'],
      ['Escape', 'Move'],
    ],
  },
  {
    what: 'the partner’s dialogs, their steps, and a list in one',
    section: 'partnerDialogs',
    start: 'Amount',
    steps: [
      ['Tab', 'Pay with'],
      ['Enter ArrowDown', 'Meridian •••• 0127'],
      ['Escape', 'Pay with'],
      ['Tab Enter', 'Automatic top-ups'],
      ['Shift+Tab Enter', 'Set up automatic top-ups'],
      ['Escape', 'Buy credits'],
      ['Tab Tab Enter', 'Keep'],
      ['Tab Enter', 'Remove card'],
      ['Tab Enter', 'Checkout'],
      ['Enter Escape', 'Checkout'],
      ['Shift+Tab Enter Escape', 'Pay'],
    ],
  },
  {
    what: 'the partner’s chosen values, and rows that do something',
    section: 'partnerControls',
    start: 'Gallery',
    steps: [
      ['Tab Tab Tab Tab Tab', 'Countries'],
      ['ArrowLeft', 'Japan'],
      ['Delete', 'Austria'],
      ['ArrowRight Tab', 'Card'],
      ['Enter', 'Find a card'],
      ['ArrowDown ArrowRight', 'Remove Novapay •••• 4242'],
      ['Enter', 'Remove Meridian •••• 0127'],
      ['ArrowDown', 'Bring all back'],
      ['Enter', 'Meridian •••• 0127'],
      ['Escape', 'Card'],
    ],
  },
  {
    what: 'a window with covered regions, and passes over those',
    section: 'overlays',
    start: 'Gallery',
    steps: [
      ['Tab Tab Tab Tab Tab', 'Cover both sides'],
      ['Enter', 'Uncover'],
      ['Shift+Tab', 'Light theme'],
      ['Tab', 'Uncover'],
    ],
  },
];

test.each(walks)('the keyboard leads through $what', async ({ section, start, steps }) => {
  await visit(section);
  await expect.poll(placeOfKeyboard).toBe(start);
  for (const [keys, place] of steps) {
    for (const [index, key] of keys.split(' ').entries()) {
      // People press the next key only after they have seen what the last one did.
      if (index > 0) await frames(app.page, 2);
      // The app ignores a quick second Enter unless another key was pressed in between.
      if (key === 'Enter') await app.page.evaluate(pressAnotherKey);
      await app.page.keyboard.press(key);
    }
    await expect.poll(placeOfKeyboard, { message: `after ${keys}` }).toBe(place);
  }
});

test('Enter works at once where a screen reader has moved the focus without the page seeing a key', async () => {
  await visit('overlays');
  await app.page.getByRole('button', { name: 'Light theme' }).focus();
  await app.page.keyboard.press('Enter');
  const reader = await app.page.context().newCDPSession(app.page);
  const expression = `[...document.querySelectorAll('button')].find((one) => one.innerText === 'Cover both sides')`;
  const { result } = await reader.send('Runtime.evaluate', { expression });
  await reader.send('DOM.focus', { objectId: result.objectId! });
  await app.page.keyboard.press('Enter');
  await expect.poll(placeOfKeyboard).toBe('Uncover');
});

test('a tooltip shows on focus, and Escape closes it', async () => {
  await visit('floating');
  await expect.poll(placeOfKeyboard).toBe('Link');
  const tooltip = app.page.getByRole('tooltip');
  await app.page.getByRole('link', { name: '@Juniper' }).focus();
  await app.page.keyboard.press('Tab');
  await tooltip.getByText('Find in chat').waitFor();
  await app.page.keyboard.press('Escape');
  await tooltip.waitFor({ state: 'detached' });
  expect(await placeOfKeyboard()).toBe('Find in chat');
});

test('a panel goes where its header is dragged, and stays in the window', async () => {
  await visit('behaviours');
  const { page } = app;
  const panel = page.getByRole('complementary');
  const cornerOf = async () => {
    const { x, y } = (await panel.boundingBox())!;
    return [x, y].map(Math.round);
  };
  const [left = 0, top = 0] = await cornerOf();
  const header = (await page.getByText('Move me').boundingBox())!;
  await page.mouse.move(header.x + 20, header.y + 5);
  await page.mouse.down();
  await page.mouse.move(header.x - 20, header.y - 25);
  expect(await cornerOf()).toEqual([left - 40, top - 30]);
  await page.mouse.move(-900, -900);
  expect(await cornerOf()).toEqual([0, 0]);
  await page.mouse.up();
});

test('a strip can be focused while it can scroll, and the arrow keys scroll it', async () => {
  await visit('behaviours');
  const strip = app.page.getByRole('region', { name: 'Islands ltr' });
  await strip.focus();
  await app.page.keyboard.press('ArrowRight');
  await expect.poll(() => strip.evaluate(({ scrollLeft }) => scrollLeft)).toBe(40);
  await strip.evaluate((element) => Object.assign(element.style, { flex: 'none', width: '3000px' }));
  await strip.waitFor({ state: 'detached' });
});

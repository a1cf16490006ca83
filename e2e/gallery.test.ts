import { type ChildProcess, spawn } from 'node:child_process';
import { globSync, rmSync } from 'node:fs';
import { basename, join } from 'node:path';
import axeCore from 'axe-core';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { hostFolder } from '../scripts/build/hostBuild.ts';
import { attachToPage, freePort } from './runtime/attachToPage.ts';
import { endProcess, familyOf, makeDataFolder } from './runtime/program.ts';

declare const axe: typeof axeCore;

const dataFolder = makeDataFolder();
let app: ChildProcess;
let page: Page;

beforeAll(async () => {
  const port = await freePort();
  app = spawn(process.execPath, [join(hostFolder, 'boot.js')], {
    env: {
      ...process.env,
      TAMB_DEV_DATA_DIR: dataFolder,
      TAMB_DEV_PAGE: 'gallery',
      TAMB_DEV_PAGES_PORT: String(port),
    },
    stdio: 'inherit',
  });
  page = await vi.waitFor(() => attachToPage(port), { timeout: 30_000, interval: 100 });
  await page.emulateMedia({ reducedMotion: 'reduce' });
});
afterAll(() => {
  app.kill('SIGKILL');
  for (const { id } of familyOf(dataFolder)) endProcess(id);
  rmSync(dataFolder, { recursive: true, force: true, maxRetries: 5 });
});

/** Shows one section alone, with its popups open. The window refuses other addresses, but not to load again. */
async function visit(section: string): Promise<void> {
  await page.evaluate((id) => history.replaceState(null, '', `?section=${id}`), section);
  await page.reload();
  await page.locator(`article[id="${section}"]`).waitFor();
}

/** What the next key is for: the element with the focus, or the row that a search field has marked. */
const placeOfKeyboard = () =>
  page.evaluate(() => {
    const focused = document.activeElement!;
    const marked = document.getElementById(focused.getAttribute('aria-activedescendant') ?? '');
    const place = (marked ?? focused) as HTMLElement;
    return place.ariaLabel ?? place.innerText.trim().split('\n')[0];
  });

const field = 'Search menu items';
const walks: { what: string; section: string; steps: [keys: string, place: string][] }[] = [
  {
    what: 'menus, their submenus and filters',
    section: 'menu',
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
    what: 'a window with covered regions, and passes over those',
    section: 'overlays',
    steps: [
      ['Tab Tab Tab Tab Tab', 'Cover both sides'],
      ['Enter', 'Uncover'],
      ['Shift+Tab', 'Light theme'],
      ['Tab', 'Uncover'],
    ],
  },
];

test.each(walks)('the keyboard leads through $what', async ({ section, steps }) => {
  await visit(section);
  for (const [keys, place] of steps) {
    for (const key of keys.split(' ')) await page.keyboard.press(key);
    await expect.poll(placeOfKeyboard, { message: `after ${keys}`, timeout: 5000 }).toBe(place);
  }
});

test('a tooltip comes with the focus, and Escape sends it away', async () => {
  await visit('floating');
  const tooltip = page.getByRole('tooltip');
  await page.getByRole('link', { name: '@Juniper' }).focus();
  await page.keyboard.press('Tab');
  await tooltip.getByText('Find in chat').waitFor();
  await page.keyboard.press('Escape');
  await tooltip.waitFor({ state: 'detached' });
  expect(await placeOfKeyboard()).toBe('Find in chat');
});

/** Where a rule can't see what makes up for its finding. */
const excused: Record<string, string> = {
  // Tab leads from the field to the button of the marked row, and the arrow keys back.
  'nested-interactive': ':has([data-component="search-menu-item-action"])',
  // What the name leaves out is read as the description.
  'label-content-name-mismatch': '[role="option"][aria-describedby]',
};

const faults = (rules?: string[]) =>
  page.evaluate(
    async ([excuses, runOnly]) => {
      const { violations } = await axe.run({
        resultTypes: ['violations'],
        elementRef: true,
        ...(runOnly && { runOnly }),
      });
      return violations
        .filter(({ impact }) => impact === 'serious' || impact === 'critical')
        .flatMap(({ id, nodes }) =>
          nodes
            .filter(({ element }) => !excuses[id] || !element!.matches(excuses[id]))
            .map(({ html, failureSummary }) => `${id}: ${html}\n${failureSummary}`),
        );
    },
    [excused, rules] as const,
  );

const sections = globSync('src/renderer/**/*.gallery.tsx').map((file) => basename(file, '.gallery.tsx'));

test.each(sections.sort())('%s shuts nobody out, in either theme', async (section) => {
  await visit(section);
  await page.evaluate(axeCore.source);
  expect(await faults()).toEqual([]);
  // The other theme differs in its colours alone.
  await page.evaluate(() => (document.documentElement.dataset.theme = 'light'));
  expect(await faults(['color-contrast'])).toEqual([]);
});

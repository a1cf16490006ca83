import type { Locator, Page } from 'playwright-core';

/** What people see and do in the main window. */
export interface ChatWindow {
  field: Locator;
  /** The text in the field, be it the editor or the plain field that comes before it. */
  draft(): Promise<string>;
  botRow(name: string): Locator;
  /** What a speaker has said in the open conversation; the user is called "You". */
  said(by: string, text: string): Locator;
  send(prompt: string): Promise<void>;
  /**
   * Waits until nobody is at work below the last message. When the activity row goes, the others move away from a
   * pointer.
   */
  turnEnds(): Promise<void>;
  /** The button at the foot of the sidebar, which says who is signed in. */
  account(name: string): Locator;
  chooseInAccountMenu(item: string): Promise<void>;
  palette: Locator;
  /** Opens the palette by its key, and types into it. */
  search(query: string): Promise<void>;
  found(name: string | RegExp): Locator;
}

export function chatWindow(page: Page): ChatWindow {
  const sidebar = page.getByRole('navigation');
  // Cards in the conversation have fields of their own.
  const field = page.getByRole('textbox').and(page.locator(':not([role="log"] *)'));
  const palette = page.getByRole('dialog', { name: 'Search and commands' });
  return {
    field,
    draft: () =>
      field.evaluate((element) =>
        element instanceof HTMLTextAreaElement
          ? element.value
          : [...element.querySelectorAll('p')].map((line) => line.textContent).join('\n'),
      ),
    botRow: (name) => sidebar.locator('[data-agent-id]', { has: page.locator('bdi', { hasText: name }) }),
    said: (by, text) => page.getByRole('log').getByRole('article', { name: by }).getByText(text),
    async send(prompt) {
      await field.fill(prompt);
      await field.press('Enter');
    },
    async turnEnds() {
      // While an answer grows, the activity row is already gone, and may come back for a moment.
      await sidebar.locator('[aria-current]').getByLabel('Working').waitFor({ state: 'detached' });
      await page.locator('.tamb-activity').waitFor({ state: 'detached' });
    },
    account: (name) => sidebar.getByRole('button', { name, exact: true }),
    async chooseInAccountMenu(item) {
      await sidebar.locator('button[aria-haspopup="menu"]').last().click();
      const menu = page.getByRole('menu');
      const row = menu.locator('[role^="menuitem"]').filter({ has: page.getByText(item, { exact: true }) });
      // A pointer could miss the row: the menu grows once the usage is known. Accounts that load late take the focus
      // from the row, and Enter has to be pressed again.
      for (let isChosen = false; !isChosen; ) {
        await row.press('Enter');
        const closed = menu.waitFor({ state: 'detached', timeout: 10_000 });
        isChosen = await closed.then(
          () => true,
          () => false,
        );
      }
    },
    palette,
    async search(query) {
      // Until a menu has closed, it keeps the keys.
      await page.getByRole('menu').first().waitFor({ state: 'detached' });
      await page.keyboard.press('Control+k');
      await palette.getByRole('combobox').fill(query);
    },
    found: (name) => palette.getByRole('option', { name }).first(),
  };
}

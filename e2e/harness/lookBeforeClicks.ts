import type { Locator, Page } from 'playwright-core';

const adapted = new WeakSet<Locator>();

/**
 * On a quick machine, the driver clicks again at the same place before a person could have looked, and the app takes
 * that for a double click. So a wheel event comes before each click.
 */
export function lookBeforeClicks(page: Page): void {
  const locators: Locator = Object.getPrototypeOf(page.locator('html'));
  if (adapted.has(locators)) return;
  adapted.add(locators);
  const { click } = locators;
  locators.click = async function (this: Locator, options) {
    await this.page().evaluate(() => dispatchEvent(new Event('wheel')));
    await click.call(this, options);
  };
}

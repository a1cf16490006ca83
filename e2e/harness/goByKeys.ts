import type { Locator, Page } from 'playwright-core';

/** Another key, which leads nowhere. */
export const pressAnotherKey = () => void dispatchEvent(new KeyboardEvent('keydown', { key: 'Tab' }));

const adapted = new WeakSet<Locator>();

/**
 * The driver focuses a control and presses Enter. A person gets there by other keys, and means what is there now.
 * Without such a key in between, the app takes a quick Enter for a second press of the previous one, and refuses it.
 */
export function goByKeys(page: Page): void {
  const locators: Locator = Object.getPrototypeOf(page.locator('html'));
  if (adapted.has(locators)) return;
  adapted.add(locators);
  const { press } = locators;
  locators.press = async function (this: Locator, key, options) {
    if (/^(Enter|Space| )$/.test(key)) await this.evaluate(pressAnotherKey, null, options);
    await press.call(this, key, options);
  };
}

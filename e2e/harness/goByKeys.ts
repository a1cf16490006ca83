import type { Locator, Page } from 'playwright-core';

/** Another key, which leads nowhere. */
export const pressAnotherKey = () => void dispatchEvent(new KeyboardEvent('keydown', { key: 'Tab' }));

const adapted = new WeakSet<Locator>();

/**
 * The driver puts the focus on a control and presses Enter there. A person has come to it by other keys, and means what is
 * there now. Without any, the app takes a quick Enter for a second press of the one before, and refuses it.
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

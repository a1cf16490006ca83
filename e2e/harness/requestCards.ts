import type { Locator } from 'playwright-core';
import type { App } from './app.ts';

/** What the journeys through a Bot's requests look for. */
export function requestCards(app: App) {
  const log = () => app.page.getByRole('log');
  const button = (name: string) => log().getByRole('button', { name, exact: true });
  return {
    log,
    button,
    press: (one: string | Locator) => pressWhenStill(typeof one === 'string' ? button(one) : one),
    /** The line that an answered card leaves. */
    settled: (label: string) => log().locator('.tamb-settled', { hasText: label }),
    countOf: async (call: string) => (await app.cloud.control.calls({ call })).length,
  };
}

/** A button that answers a Bot takes no click until it has stood still for a while. */
export const whenStill = (button: Locator) =>
  button.and(button.page().locator(':enabled:not([data-settling])'));

/** Clicks like somebody who presses again when the button has moved just before. */
async function pressWhenStill(button: Locator): Promise<void> {
  const hearClick = () => ({
    isTaken: new Promise<boolean>((resolve) => {
      const look = (event: Event) => setTimeout(() => resolve(!event.defaultPrevented));
      addEventListener('click', look, { capture: true, once: true });
    }),
  });
  for (let wasTaken = false; !wasTaken; ) {
    const click = await button.page().evaluateHandle(hearClick);
    await whenStill(button).click();
    wasTaken = await click.evaluate(({ isTaken }) => isTaken);
  }
}

/** Presses in the very moment in which the button has moved. */
export const pressAsItMoves = (button: Locator) =>
  whenStill(button).evaluate((element: HTMLElement) => {
    element.style.translate = '0 -20px';
    for (const type of ['pointerdown', 'click'])
      element.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, detail: 1 }));
  });

/** Finds all buttons first, so that no press waits for another's outcome. */
export async function pressTogether(...buttons: Locator[]) {
  const found = await Promise.all(buttons.map((one) => one.elementHandle()));
  for (const one of found) await one?.evaluate((element: HTMLElement) => element.click());
}

import type { Locator } from 'playwright-core';
import type { App } from './app.ts';

/** What the journeys through a Bot's requests look for. */
export function requestCards(app: App) {
  const log = () => app.page.getByRole('log');
  return {
    log,
    button: (name: string) => log().getByRole('button', { name, exact: true }),
    /** The line that an answered card leaves. */
    settled: (label: string) => log().locator('.tamb-settled', { hasText: label }),
    countOf: async (call: string) => (await app.cloud.control.calls({ call })).length,
  };
}

/** Finds all buttons first, so that no press waits for another's outcome. */
export async function pressTogether(...buttons: Locator[]) {
  const found = await Promise.all(buttons.map((one) => one.elementHandle()));
  for (const one of found) await one?.evaluate((element: HTMLElement) => element.click());
}

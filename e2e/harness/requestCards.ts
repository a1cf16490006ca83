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

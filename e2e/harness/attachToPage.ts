import { chromium, type Page } from 'playwright-core';

/** Attaches a driver to the first window of a running app that has its pages' port open. */
export async function attachToPage(port: number): Promise<Page> {
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`);
  const [page] = browser.contexts().flatMap((context) => context.pages());
  if (page) return page;
  await browser.close();
  throw new Error('The app has no window yet.');
}

import type { Page } from '../../../desktop-runtime/contract/pages.ts';

/** Whatever the page had open with the host is over: another document takes its place, or its process has died. */
export function onPageReset(page: Page, reset: () => void): void {
  let hasDocument = page.url !== '';
  page.onNavigation(({ phase }) => {
    if (phase !== 'committed') return;
    if (hasDocument) reset();
    hasDocument = true;
  });
  page.onProcessGone(() => {
    hasDocument = false;
    reset();
  });
}

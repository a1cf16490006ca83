import { readFile } from 'node:fs/promises';
import type axeCore from 'axe-core';
import type { Page } from 'playwright-core';

declare const axe: typeof axeCore;

/** For each rule, a selector of the elements where it can't see what makes up for its finding. */
const excused: Record<string, string> = {
  // Tab leads from the field to the button of the marked row, and the arrow keys back.
  'nested-interactive': ':has([data-component="search-menu-item-action"])',
  // What the name leaves out is read as the description.
  'label-content-name-mismatch': '[role="option"][aria-describedby]',
  // The focus stays in the list's field, whose arrow keys scroll it.
  'scrollable-region-focusable': '.tamb-new-chat-list__scroller',
  // The halo lies behind the letters, but is taken for their colour.
  'color-contrast': '.tamb-map__label',
};

/** What the automated accessibility check finds serious in the page, by all its rules or by those named. */
export async function accessibilityFaults(page: Page, rules?: string[]): Promise<string[]> {
  if (!(await page.evaluate(() => 'axe' in window)))
    await page.evaluate(await readFile('node_modules/axe-core/axe.min.js', 'utf8'));
  return page.evaluate(
    async ([excuses, runOnly]) => {
      const check = async () => {
        // Elements that are still fading in are too pale.
        const brief = document
          .getAnimations()
          .filter(
            ({ effect, playState }) =>
              playState === 'running' && Number(effect?.getComputedTiming().endTime) <= 1000,
          );
        await Promise.allSettled(brief.map(({ finished }) => finished));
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
      };
      let isChanged = false;
      const changes = new MutationObserver(() => (isChanged = true));
      changes.observe(document.body, { childList: true, subtree: true });
      let faults = await check();
      // Elements that appeared during the check may still have been fading in.
      for (let tries = 0; faults.length > 0 && isChanged && tries < 5; tries++) {
        isChanged = false;
        faults = await check();
      }
      changes.disconnect();
      return faults;
    },
    [excused, rules] as const,
  );
}

import { globSync } from 'node:fs';
import { basename } from 'node:path';
import type axeCore from 'axe-core';
import { beforeAll, expect, test } from 'vitest';
import { galleryJourney } from './harness/galleryJourney.ts';

declare const axe: typeof axeCore;

const { app, visit } = galleryJourney();
beforeAll(async () => {
  await app.page.addInitScript({ path: 'node_modules/axe-core/axe.min.js' });
});

/** Where a rule can't see what makes up for its finding. */
const excused: Record<string, string> = {
  // Tab leads from the field to the button of the marked row, and the arrow keys back.
  'nested-interactive': ':has([data-component="search-menu-item-action"])',
  // What the name leaves out is read as the description.
  'label-content-name-mismatch': '[role="option"][aria-describedby]',
};

const faults = (rules?: string[]) =>
  app.page.evaluate(
    async ([excuses, runOnly]) => {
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
    },
    [excused, rules] as const,
  );

const sections = globSync('src/renderer/**/*.gallery.tsx').map((file) => basename(file, '.gallery.tsx'));

test.each(sections.sort())('%s shuts nobody out, in either theme', async (section) => {
  await visit(section);
  expect(await faults()).toEqual([]);
  // The other theme differs in its colours alone.
  await app.page.evaluate(() => (document.documentElement.dataset.theme = 'light'));
  expect(await faults(['color-contrast'])).toEqual([]);
});

import { globSync } from 'node:fs';
import { basename } from 'node:path';
import { expect, test } from 'vitest';
import { accessFaults } from './harness/accessFaults.ts';
import { galleryJourney } from './harness/galleryJourney.ts';

const { app, visit } = galleryJourney();

const sections = globSync('src/renderer/**/*.gallery.tsx').map((file) => basename(file, '.gallery.tsx'));

test.each(sections.sort())('%s shuts nobody out, in either theme', async (section) => {
  await visit(section);
  expect(await accessFaults(app.page)).toEqual([]);
  // The other theme differs in its colours alone.
  await app.page.evaluate(() => (document.documentElement.dataset.theme = 'light'));
  expect(await accessFaults(app.page, ['color-contrast'])).toEqual([]);
});

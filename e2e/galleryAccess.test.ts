import { globSync } from 'node:fs';
import { basename } from 'node:path';
import { beforeAll, expect, test } from 'vitest';
import { accessFaults } from './harness/accessFaults.ts';
import { galleryJourney } from './harness/galleryJourney.ts';

const { app, visit, turnTo } = galleryJourney();

const sections = globSync('src/renderer/**/*.gallery.tsx').map((file) => basename(file, '.gallery.tsx'));

const paintIn = (theme: string) =>
  app.page.evaluate((one) => (document.documentElement.dataset.theme = one), theme);

beforeAll(() => visit('Button'));

test.each(sections.sort())('%s shuts nobody out, in either theme', async (section) => {
  await paintIn('dark');
  await turnTo(section);
  expect(await accessFaults(app.page)).toEqual([]);
  // The other theme differs in its colours alone.
  await paintIn('light');
  expect(await accessFaults(app.page, ['color-contrast'])).toEqual([]);
});

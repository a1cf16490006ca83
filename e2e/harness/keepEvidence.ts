import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { buildFolder } from '../../scripts/build/root.ts';

/** Saves the log, and a picture and the elements of each window that is still open, and gives their folder. */
export async function keepEvidence(
  name: string,
  evidence: { page?: Page | undefined; log: string },
): Promise<string> {
  const folder = join(buildFolder, 'failures', `${name.replaceAll(/\W+/g, '-').slice(0, 80)}-${process.pid}`);
  mkdirSync(folder, { recursive: true });
  writeFileSync(join(folder, 'log.txt'), `${evidence.log}\n`);
  const { page } = evidence;
  const others =
    page
      ?.context()
      .pages()
      .filter((other) => other !== page) ?? [];
  const take = async (shown: Page | undefined, name: string) => {
    await shown?.screenshot({ path: join(folder, `${name}.png`), timeout: 5000 }).catch(() => {});
    // In a picture, a view that is still loading looks like one that was never opened.
    const elements = await shown
      ?.locator('html')
      .evaluate((root) => root.outerHTML, null, { timeout: 5000 })
      .catch(() => null);
    if (elements) writeFileSync(join(folder, `${name}.html`), elements);
  };
  await take(page, 'window');
  for (const [index, other] of others.entries()) await take(other, `window-${index + 2}`);
  return folder;
}

import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { buildFolder } from '../../scripts/build/root.ts';

/** Leaves the log and a picture of the window, if there still is one, and gives their folder. */
export async function keepEvidence(
  name: string,
  evidence: { page?: Page | undefined; log: string },
): Promise<string> {
  const folder = join(buildFolder, 'failures', `${name.replaceAll(/\W+/g, '-').slice(0, 80)}-${process.pid}`);
  mkdirSync(folder, { recursive: true });
  writeFileSync(join(folder, 'log.txt'), `${evidence.log}\n`);
  await evidence.page?.screenshot({ path: join(folder, 'window.png'), timeout: 5000 }).catch(() => {});
  return folder;
}

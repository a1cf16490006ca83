import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { setImmediate as nextTurn } from 'node:timers/promises';

/** Loads the files of a list. Each gets a turn of its own, since the host has a browser to talk to meanwhile. */
export async function loadAhead(listPath: string): Promise<void> {
  const require = createRequire(listPath);
  const names = JSON.parse(readFileSync(listPath, 'utf8')) as string[];
  for (const name of names) {
    await nextTurn();
    require(name);
  }
}

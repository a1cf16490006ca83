import { readFileSync } from 'node:fs';

/** Loads the files of a list. Each gets a turn of its own, since the host has a browser to talk to meanwhile. */
export async function loadAhead(listPath: string, load: (name: string) => unknown): Promise<void> {
  const names = JSON.parse(readFileSync(listPath, 'utf8')) as string[];
  for (const name of names) {
    await new Promise((resolve) => setImmediate(resolve));
    load(name);
  }
}

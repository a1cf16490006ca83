import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { attemptSync } from '../../foundation/attemptSync.ts';

/** Every confined command waits for this search, and the workspace may be a whole home folder. */
const MOST_FOLDERS = 5000;

/** The `.git` entries in a folder and below it, nearest first. Hidden folders and packages aren't searched. */
export function nestedRepositoriesOf(root: string): string[] {
  const found: string[] = [];
  const folders = [root];
  for (const folder of folders) {
    const entries = attemptSync(() => readdirSync(folder, { withFileTypes: true }));
    for (const entry of entries.ok ? entries.value : []) {
      const { name } = entry;
      if (name === '.git') found.push(join(folder, name));
      else if (
        entry.isDirectory() &&
        !name.startsWith('.') &&
        name !== 'node_modules' &&
        folders.length < MOST_FOLDERS
      )
        folders.push(join(folder, name));
    }
  }
  return found;
}

import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { attemptSync } from '../../foundation/attemptSync.ts';

/** Every confined command waits for this search, and the workspace may be a whole home folder. */
const MOST_FOLDERS = 10_000;

/** What every repository holds, even a bare one, or one that a `.git` file names. */
const CONTENT = ['HEAD', 'objects', 'refs'];

/**
 * The `.git` entries in a folder and below it, and other folders that Git takes for a repository. Those in hidden
 * folders and in packages come last, since there may be more of these than can be searched.
 */
export function nestedRepositoriesOf(root: string, isProtected: (folder: string) => boolean): string[] {
  const found: string[] = [];
  const [usual, remote] = [[root], [] as string[]];
  for (const folders of [usual, remote])
    for (const folder of folders) {
      const read = attemptSync(() => readdirSync(folder, { withFileTypes: true }));
      const entries = read.ok ? read.value : [];
      if (CONTENT.every((part) => entries.some(({ name }) => name === part))) {
        found.push(folder);
        continue;
      }
      for (const entry of entries) {
        const { name } = entry;
        const path = join(folder, name);
        if (name === '.git') found.push(path);
        else if (entry.isDirectory() && usual.length + remote.length < MOST_FOLDERS && !isProtected(path))
          (name.startsWith('.') || name === 'node_modules' ? remote : folders).push(path);
      }
    }
  return found;
}

import { copyFileSync, mkdirSync, readdirSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { attemptSync } from '../../../foundation/attemptSync.ts';

/** The browsers that can draw the app, by the names of their folders. */
const USERS_BROWSERS = ['chromium', 'google-chrome'];

const folderIn = (profileFolder: string) => join(profileFolder, 'Dictionaries');

function dictionariesIn(folder: string): string[] {
  const names = attemptSync(() => readdirSync(folder));
  return names.ok ? names.value.filter((name) => name.endsWith('.bdic')) : [];
}

export const hasDictionary = (profileFolder: string): boolean =>
  dictionariesIn(folderIn(profileFolder)).length > 0;

/** What the browser can check, such as "de-DE" for `de-DE-3-0.bdic`. Left alone, it would check American English only. */
export const languagesToCheck = (profileFolder: string): string[] => [
  ...new Set(dictionariesIn(folderIn(profileFolder)).map((name) => name.replace(/(?:-\d+)*\.bdic$/, ''))),
];

/**
 * For checking the spelling. The app's browser may fetch nothing by itself, but the user's own browser has fetched the
 * dictionaries for their languages. If a copy fails, words just aren't checked.
 */
export function borrowDictionaries(profileFolder: string, env: NodeJS.ProcessEnv): void {
  const target = folderIn(profileFolder);
  const present = new Set(dictionariesIn(target));
  for (const browser of USERS_BROWSERS) {
    const source = folderIn(join(env.XDG_CONFIG_HOME || join(homedir(), '.config'), browser));
    for (const name of dictionariesIn(source)) {
      if (present.has(name)) continue;
      present.add(name);
      attemptSync(() => {
        mkdirSync(target, { recursive: true, mode: 0o700 });
        copyFileSync(join(source, name), join(target, name));
      });
    }
  }
}

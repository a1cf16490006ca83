import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { borrowDictionaries, hasDictionary, languagesToCheck } from './dictionaries.ts';

let folder = '';
beforeEach(() => void (folder = mkdtempSync(join(tmpdir(), 'dictionaries-'))));
afterEach(() => rmSync(folder, { recursive: true }));

test('the dictionaries of the user’s browsers are copied, without replacing the app’s own', () => {
  const profile = join(folder, 'profile');
  const env = { XDG_CONFIG_HOME: join(folder, 'config') };
  borrowDictionaries(profile, env);
  expect(hasDictionary(profile)).toBe(false);

  const put = (place: string, name: string, content: string) => {
    mkdirSync(join(folder, place, 'Dictionaries'), { recursive: true });
    writeFileSync(join(folder, place, 'Dictionaries', name), content);
  };
  put('config/google-chrome', 'de-DE-3-0.bdic', 'Wörter');
  put('config/google-chrome', 'Custom Dictionary.txt', 'private');
  put('config/google-chrome', 'en-US-10-2.bdic', 'theirs');
  put('profile', 'en-US-10-2.bdic', 'ours');
  borrowDictionaries(profile, env);
  const read = (name: string) => readFileSync(join(profile, 'Dictionaries', name), 'utf8');
  expect([read('de-DE-3-0.bdic'), read('en-US-10-2.bdic')]).toEqual(['Wörter', 'ours']);
  expect(languagesToCheck(profile).sort()).toEqual(['de-DE', 'en-US']);
  expect(() => read('Custom Dictionary.txt')).toThrow();
});

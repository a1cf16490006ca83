import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';

const source = join(import.meta.dirname, '../../src');
const read = (file: string) => readFileSync(join(source, file), 'utf8');
const namesIn = (text: string, pattern: RegExp) => [...text.matchAll(pattern)].map(([, name]) => name!);

// Types and most tests don't notice a record that is missing from its list: the feature is just not there.
test.each([
  {
    folder: 'renderer/client',
    makers: /^export (?:const|function) (create\w+Module)\b/gm,
    list: 'renderer/client/client.ts',
    start: 'startModuleChain(deps)',
    entries: /\b(create\w+Module)\b/g,
  },
  {
    folder: 'main-app',
    makers: /^export (?:const|function) (create\w+Area)\b/gm,
    list: 'main-app/hostAreas.ts',
    start: 'const areas: ',
    entries: /^ {4}(\w+)/gm,
  },
  {
    folder: 'local-cloud',
    makers: /^export (?:const|function) (\w+Area)\b/gm,
    list: 'local-cloud/areas.ts',
    start: 'export const areas: ',
    entries: /^ {2}(\w+)/gm,
  },
])('$list lists every module or area of $folder', ({ folder, makers, list, start, entries }) => {
  const files = globSync('**/*.ts', { cwd: join(source, folder) }).map((file) => join(folder, file));
  const made = files.flatMap((file) => namesIn(read(file), makers));
  const [before = '', listed = ''] = read(list).split(start);
  const joined = new Set(namesIn(listed, entries));
  /** The list may name the variable that holds what was made. */
  const entryOf = (maker: string) =>
    before.match(new RegExp(`const (\\w+)(?:: \\w+)? = ${maker}\\(`))?.[1] ?? maker;
  /** Another record may create it, for instance once the start is over. */
  const others = files.filter((file) => file !== list && !file.endsWith('.test.ts')).map(read);
  const isBrought = (maker: string) => others.some((text) => text.includes(` = ${maker}(`));
  expect(made.length).toBeGreaterThan(0);
  expect(made.filter((maker) => !joined.has(entryOf(maker)) && !isBrought(maker))).toEqual([]);
});

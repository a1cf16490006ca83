import { chmodSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { createRequestContext } from '../exec/context.ts';
import { globToRegExp } from './globToRegExp.ts';
import { scratchFolder } from './testing/scratchFolder.ts';
import { type ListingOptions, listFilesWithWalker } from './walker.ts';

afterEach(() => void vi.unstubAllEnvs());

function useWalker(script?: string) {
  const folder = scratchFolder(script === undefined ? {} : { rg: `#!/bin/sh\n${script}` });
  if (script !== undefined) chmodSync(join(folder, 'rg'), 0o755);
  vi.stubEnv('PATH', folder);
  return folder;
}
const list = (options: ListingOptions) =>
  Array.fromAsync(listFilesWithWalker(createRequestContext('test'), options).lines);

test.each([
  ['*.ts', 'src/A.TS', true],
  ['src/*.ts', 'src/deep/a.ts', false],
  ['src/**/*.{ts,js}', 'src/a.js', true],
  ['v[[:digit:]x-z]', 'v7', true],
  ['v[[:^digit:]]', 'v7', false],
  ['v[![:alpha:]]', 'v-', true],
  ['a[[:punct:]]b', 'a/b', false],
  ['a.(b)\\*', 'a.(b)*', true],
])('%s against %s: %s', (glob, path, matches) => {
  expect(globToRegExp(glob).test(path)).toBe(matches);
});

test('without the native walker, a plain walk follows no link in circles or out of the root', async () => {
  const outside = useWalker();
  const root = scratchFolder({
    '.hidden.ts': '',
    'src/a.ts': '',
    'src/b.css': '',
    'dist/c.ts': '',
    'own/key.ts': '',
  });
  symlinkSync(scratchFolder({ 'secret.ts': '' }), join(root, 'out'));
  symlinkSync('..', join(root, 'src/up'));
  const listing = { root, includeGlobs: ['*.ts'], excludeGlobs: ['dist'], followSymlinks: true };
  const found = await list({ ...listing, privateFolders: [join(root, 'own')] });
  expect(found.sort()).toEqual(['.hidden.ts', 'src/a.ts']);
  await expect(list({ root, searchPaths: [outside] })).rejects.toThrow('outside');
});

test('a listing fails only if the native walker found nothing and reports an error', async () => {
  expect(await list({ root: useWalker('exit 1') })).toEqual([]);
  const echoed = await list({
    root: useWalker('echo "$@"; exit 2'),
    excludeGlobs: ['x'],
    searchPaths: ['--pre'],
  });
  expect(echoed).toEqual([expect.stringMatching(/^--files .* --iglob !x -- --pre$/)]);
  await expect(list({ root: useWalker('echo broken >&2; exit 2') })).rejects.toThrow(
    'Ripgrep failed (exit 2) with no results: broken',
  );
});

test('a cancelled listing ends with what it has', async () => {
  const [context, cancel] = createRequestContext('test').withCancel();
  const { lines, didTimeout } = listFilesWithWalker(context, {
    root: useWalker('echo first; exec /bin/sleep 100'),
  });
  for await (const _ of lines) setImmediate(cancel);
  expect(await didTimeout).toBe(true);
});

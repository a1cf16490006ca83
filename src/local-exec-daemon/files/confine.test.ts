import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import {
  appendFileSync,
  chmodSync,
  linkSync,
  readdirSync,
  readFileSync,
  statSync,
  symlinkSync,
} from 'node:fs';
import { join } from 'node:path';
import process from 'node:process';
import { expect, test } from 'vitest';
import { BoundedFileReader } from './boundedReader.ts';
import { confineToLocalExecRoot } from './confine.ts';
import { listConfinedFolder, openConfinedFile, writeConfinedFile } from './openConfined.ts';
import { scratchFolder } from './testing/scratchFolder.ts';

function confined() {
  const folder = scratchFolder({ 'home/docs/file': 'inside', 'home/empty': '', 'home-other/file': 'secret' });
  const root = join(folder, 'home');
  const links = {
    out: '../home-other',
    dangling: '../home-other/new',
    near: 'docs/file',
    loop: 'missing/../loop',
  };
  for (const [name, target] of Object.entries(links)) symlinkSync(target, join(root, name));
  const { signal } = new AbortController();
  const bounds = { root, privateFolders: [] };
  return {
    root,
    outside: join(folder, 'home-other'),
    list: (path: string) => listConfinedFolder(bounds, path),
    write: (path: string) =>
      writeConfinedFile(bounds, { path, bytes: Buffer.from('new'), followsLinks: true, signal }),
    async read(path: string) {
      await using file = await openConfinedFile(bounds, path);
      return await file.readFile('utf8');
    },
  };
}

test.each([
  ['../home-other/file', 'Path is outside the allowed local-exec root and was refused: ../home-other/file'],
  ['/etc/passwd', 'Path is outside'],
  [
    'out/file',
    'Path resolves through a symlink to outside the allowed local-exec root and was refused: out/file',
  ],
  ['out/new/deeper', 'through a symlink'],
  ['dangling', 'through a symlink'],
  ['loop', 'ENOENT'],
])('%s is refused', async (path, error) => {
  const { read, write, list, outside } = confined();
  for (const attempt of [read, write, list]) await expect(attempt(path)).rejects.toThrow(error);
  expect(readdirSync(outside)).toEqual(['file']);
});

test('a write follows a link inside the root, keeps the mode, and leaves hard links alone', async () => {
  const { root, read, write, outside } = confined();
  chmodSync(join(root, 'docs/file'), 0o750);
  linkSync(join(outside, 'file'), join(root, 'hard'));
  await Promise.all(['near', 'hard', '..dots/a/b'].map(write));
  expect(await Promise.all(['docs/file', 'hard', '..dots/a/b'].map(read))).toEqual(['new', 'new', 'new']);
  expect(statSync(join(root, 'docs/file')).mode & 0o777).toBe(0o750);
  expect(readFileSync(join(outside, 'file'), 'utf8')).toBe('secret');
  expect(await confineToLocalExecRoot(root, 'near')).toBe(join(root, 'near'));
});

test('a named pipe is refused without waiting for its other end', async () => {
  const { root, read, write } = confined();
  execFileSync('mkfifo', [join(root, 'pipe')]);
  for (const attempt of [read, write]) await expect(attempt('pipe')).rejects.toThrow('Not a regular file');
});

test('a folder that keeps being swapped for a link never leads outside the root', async () => {
  const { root, read, write, outside } = confined();
  const swaps = `const { renameSync } = require('fs');
    console.log();
    for (;;) for (const name of ['docs', 'out']) {
      try { renameSync(name, 'swapped'); } catch { require('fs').rmSync('swapped', { recursive: true, force: true, maxRetries: 9 }); continue; }
      for (const until = performance.now() + Math.random() / 2; performance.now() < until; );
      renameSync('swapped', name);
    }`;
  const swapper = spawn(process.execPath, ['-e', swaps], { cwd: root });
  await once(swapper.stdout, 'data');
  const seen = new Set<string>();
  try {
    for (let round = 0; round < 600; round++) seen.add(await read('swapped/file').catch(() => 'refused'));
    for (let round = 0; round < 200; round++) await write('swapped/made').catch(() => {});
  } finally {
    if (swapper.kill()) await once(swapper, 'exit');
  }
  expect(seen).not.toContain('secret');
  expect(readdirSync(outside)).toEqual(['file']);
});

test('a file of unknown size ends with an empty chunk, or at the limit', async () => {
  const { root } = confined();
  const open = () => openConfinedFile({ root, privateFolders: [] }, 'empty');
  const empty = new BoundedFileReader(open, 4);
  expect(await empty.read()).toMatchObject({ kind: 'data', data: { length: 0 }, last: true });
  appendFileSync(join(root, 'empty'), 'grown');
  expect(await empty.read()).toEqual({ kind: 'error', error: expect.stringContaining('too large') });
  await Promise.all([empty.close(), empty.close()]);
});

import { expect, test } from 'vitest';
import { splitPathRuns } from './filePaths.ts';

test.each([
  ['"/home/me/my notes.md"', ['/home/me/my notes.md']],
  ['cp /tmp/a.txt /tmp/b.txt.', ['/tmp/a.txt', '/tmp/b.txt']],
  ['file:///home/me/a%20b.pdf', ['/home/me/a b.pdf']],
  ['file:///home/me/C#/a%20#2.pdf', ['/home/me/C#/a #2.pdf']],
  ['file:///home/me/a.md#os.path', ['/home/me/a.md']],
  ['file://elsewhere/home/a.pdf', []],
  ['file:///home/%2e%2e/etc/a.txt', []],
  ['/home/me/../../etc/a.txt /home//a.txt /home/me/.ssh/a.txt /etc/a.txt /tmp', []],
  [`/tmp/${'a'.repeat(4088)}.txt`, []],
])('finds the paths in case %#', (text, paths) => {
  expect(splitPathRuns(text).flatMap((run) => (run.kind === 'path' ? run.path : []))).toEqual(paths);
});

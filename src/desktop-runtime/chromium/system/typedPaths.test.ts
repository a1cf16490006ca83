import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import type { Ask } from './question.ts';
import { askForTarget } from './typedPaths.ts';

const folder = mkdtempSync(join(tmpdir(), 'targets-'));
writeFileSync(join(folder, 'old.txt'), '');
mkdirSync(join(folder, 'inner'));
afterAll(() => rmSync(folder, { recursive: true }));

test.each([
  ['a name that leaves the folder is asked for again', ['Save ../out', 'Save ..', 'Save new.txt'], 'new.txt'],
  ['the name of a folder is asked for again', ['Save inner', 'Cancel'], null],
  ['a file is replaced when the user says so', ['Save old.txt', 'Replace'], 'old.txt'],
  ['a file stays when the user doesn’t replace it', ['Save old.txt', 'Cancel', 'Save new.txt'], 'new.txt'],
])('%s', async (_name, steps, chosen) => {
  const left = [...steps];
  const ask: Ask = async ({ buttons }) => {
    const [label = '', text = ''] = left.shift()!.split(' ');
    expect(buttons).toContain(label);
    return { button: buttons.indexOf(label), text };
  };
  expect(await askForTarget(ask, { title: 'Save' }, folder, 'a.txt')).toBe(chosen && join(folder, chosen));
  expect(left).toEqual([]);
});

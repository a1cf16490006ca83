import { globSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import { importsFrom } from './nodeReach.ts';

test('main-core holds only what the first stage of the host loads, and main-app all else', () => {
  const folder = join(import.meta.dirname, '../../src/main-core');
  const entries = ['main.ts', 'browserStart.ts'].map((name) => join(folder, name));
  const loaded = new Set(entries);
  for (const { file, source } of importsFrom(entries)) loaded.add(join(dirname(file), source));
  const files = globSync('**/*.ts', { cwd: folder }).filter((name) => !name.endsWith('.test.ts'));
  expect(files.filter((name) => !loaded.has(join(folder, name)))).toEqual([]);
});

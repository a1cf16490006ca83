import { spawnSync } from 'node:child_process';
import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  truncateSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { makeSingleFile } from './singleFile.ts';

test('the file runs what it holds, and the build before when it can’t be unpacked', () => {
  const folder = mkdtempSync(join(tmpdir(), 'single file-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const cache = join(folder, 'cache');
  const make = (version: string) => {
    const app = join(folder, version);
    mkdirSync(app);
    const program = `#!/bin/sh\necho "${version} $1 $([ "$(dirname "$0")" = "$APPDIR" ] && echo "$APPIMAGE")"\n`;
    writeFileSync(join(app, 'orvo-bot'), program, { mode: 0o755 });
    return makeSingleFile(app, folder, version);
  };
  const run = (file: string) =>
    spawnSync(file, ['a link'], { env: { ...process.env, XDG_CACHE_HOME: cache }, encoding: 'utf8' }).stdout;
  const builds = () => readdirSync(join(cache, 'orvo-bot')).map((name) => name.split('-')[0]);

  const first = make('1.0.0');
  expect(run(first)).toBe(`1.0.0 a link ${first}\n`);
  expect(run(first)).toBe(`1.0.0 a link ${first}\n`);

  const damaged = make('2.0.0');
  truncateSync(damaged, readFileSync(damaged).length - 20);
  expect(run(damaged)).toBe(`1.0.0 a link ${damaged}\n`);
  expect(builds()).toEqual(['1.0.0']);

  const next = make('3.0.0');
  expect(run(next)).toBe(`3.0.0 a link ${next}\n`);
  expect(builds()).toEqual(['3.0.0']);
});

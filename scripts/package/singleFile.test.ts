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

test('the single file runs the build inside it, or the previous one if it can’t be unpacked', () => {
  const folder = mkdtempSync(join(tmpdir(), 'single file-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const cache = join(folder, 'cache');
  const make = (version: string, node = 'exit 0') => {
    const app = join(folder, version);
    mkdirSync(app);
    writeFileSync(join(app, 'node'), `#!/bin/sh\n${node}\n`, { mode: 0o755 });
    const program = `#!/bin/sh\necho "${version} $1 $([ "$(dirname "$0")" = "$APPDIR" ] && echo "$APPIMAGE")"\n`;
    writeFileSync(join(app, 'orvo-bot'), program, { mode: 0o755 });
    return makeSingleFile(app, folder, version);
  };
  const start = (file: string) =>
    spawnSync(file, ['a link'], { env: { ...process.env, XDG_CACHE_HOME: cache }, encoding: 'utf8' });
  const run = (file: string) => start(file).stdout;
  const builds = () => readdirSync(join(cache, 'orvo-bot')).map((name) => name.split('-')[0]);

  const lacking = make('0.9.0', 'echo "error while loading shared libraries: libatomic.so.1" >&2; exit 127');
  expect(start(lacking)).toMatchObject({ status: 1, stderr: expect.stringContaining('package libatomic1') });
  expect(builds()).toEqual([]);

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

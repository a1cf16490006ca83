import { mkdirSync, mkdtempSync, readdirSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { bootMain } from './bootMain.ts';
import { type CodeCache, type StageName, StartupStop } from '../contracts/boot/stages.ts';
import { runBundle } from './runBundle.ts';
import { createSharedFiles } from './sharedFiles.ts';

let folder = '';
let cacheDir = '';
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'boot-'));
  cacheDir = join(folder, 'cache');
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

const write = (name: string, source: string) => writeFileSync(join(folder, name), source);
const run = (buildId: string) => {
  const sharedFiles = createSharedFiles({ cacheDir, buildId });
  return runBundle({ bundlePath: join(folder, 'main-core.js'), cacheDir, buildId, sharedFiles });
};

test('compiled code is cached for each build, and the caches of the last few builds are kept', async () => {
  write('main-core.js', 'exports.text = "one";');
  const first = run('a1');
  expect([first.exports, first.codeCache.read]).toEqual([{ text: 'one' }, { kind: 'absent' }]);
  await first.codeCache.persist(cacheDir);
  expect(run('a1').codeCache.read).toEqual({ kind: 'hit' });

  // The engine takes compiled code for any source of the same length, so only the build tells them apart.
  write('main-core.js', 'exports.text = "two";');
  expect(run('a2').exports).toEqual({ text: 'two' });

  write('main-core.js', 'exports.text = "three";');
  writeFileSync(join(cacheDir, 'main-core-a3.cache'), 'no code');
  const third = run('a3');
  expect([third.exports, third.codeCache.read]).toEqual([{ text: 'three' }, { kind: 'rejected' }]);

  const old = ['b0', 'b1', 'b2'].map((id) => `main-core-${id}.cache`);
  const temporary = (name: string) => `${name}.${'0'.repeat(16)}.tmp`;
  const entries = [
    ...old,
    'main-app-b0.cache',
    temporary('main-core-b3.cache'),
    temporary('main-app-b3.cache'),
  ];
  for (const [index, name] of entries.entries()) {
    writeFileSync(join(cacheDir, name), '');
    utimesSync(join(cacheDir, name), 1000 + index, 1000 + index);
  }
  await third.codeCache.persist(cacheDir);
  expect(readdirSync(cacheDir).sort()).toEqual([
    'main-app-b0.cache',
    temporary('main-app-b3.cache'),
    'main-core-a1.cache',
    'main-core-a3.cache',
    'main-core-b2.cache',
  ]);
});

test('files that a bundle loads later are cached too, and get the running bundle, not a second one', async () => {
  write('main-core.js', 'exports.starts = {}; exports.later = () => require("./shared/later.js");');
  mkdirSync(join(folder, 'shared'));
  write('shared/later.js', 'module.exports = require("../main-core.js").starts;');
  const startAgain = () => {
    // As in the next process.
    const { cache } = createRequire(join(folder, 'main-core.js'));
    for (const path of Object.keys(cache)) if (path.startsWith(folder)) delete cache[path];
    const { exports, codeCache } = run('a1');
    return { ...(exports as { starts: object; later(): object }), codeCache };
  };
  await startAgain().codeCache.persist(cacheDir);

  const { starts, later, codeCache } = startAgain();
  expect(codeCache.read).toEqual({ kind: 'hit' });
  expect(later()).toBe(starts);
  expect(codeCache.read).toEqual({ kind: 'absent' });
  await codeCache.persist(cacheDir);

  const last = startAgain();
  last.later();
  expect(last.codeCache.read).toEqual({ kind: 'hit' });
});

function boot(stages: Partial<Record<StageName, () => unknown>>) {
  const started: string[] = [];
  const done = bootMain({
    loadAhead: () => Promise.reject(lost),
    runBundle(name) {
      started.push(name);
      const codeCache = { read: { kind: 'absent' }, name } as unknown as CodeCache;
      return { exports: stages[name]?.(), codeCache };
    },
  });
  return { started, done };
}

test('the second stage waits for the first, and reports on the compiled code of both', async () => {
  const due = Promise.withResolvers<string>();
  const reported: unknown[] = [];
  const { started, done } = boot({
    'main-core': () => ({ remainderDue: due.promise, noteStartupFailed: () => {} }),
    'main-app': () => ({ reportMainCodeCache: (cache: unknown) => reported.push(cache) }),
  });
  await Promise.resolve();
  expect(started).toEqual(['browser-start', 'main-core']);
  due.resolve('quitting');
  await done;
  expect(started).toEqual(['browser-start', 'main-core', 'main-app']);
  expect(reported).toMatchObject([{ name: 'main-core' }, { name: 'main-app' }]);
});

const lost = new Error('lost');
test.each([
  ['the first stage gives up', () => Promise.reject(lost), () => ({}), lost],
  [
    'the second stage throws',
    () => Promise.resolve(),
    () => {
      throw lost;
    },
    lost,
  ],
  ['the second stage lacks its export', () => Promise.resolve(), () => ({}), expect.any(Error)],
])('the first stage hears why the start failed: %s', async (_, remainder, app, reason) => {
  const noteStartupFailed = vi.fn();
  const core = () => ({ remainderDue: remainder(), noteStartupFailed });
  await boot({ 'main-core': core, 'main-app': app }).done;
  expect(noteStartupFailed.mock.calls).toEqual([[reason]]);
});

test('a start can be stopped before its first stage, and any other failure is thrown', async () => {
  const stop = boot({
    'browser-start': () => {
      throw new StartupStop();
    },
  });
  await stop.done;
  expect(stop.started).toEqual(['browser-start']);
  await expect(
    boot({
      'main-core': () => {
        throw lost;
      },
    }).done,
  ).rejects.toBe(lost);
  await expect(boot({ 'main-core': () => ({}) }).done).rejects.toThrow('does not export remainderDue');
});

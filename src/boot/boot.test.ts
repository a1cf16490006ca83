import { mkdirSync, mkdtempSync, readdirSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { bootMain } from './bootMain.ts';
import { type CodeCache, type StageName, StartupStop } from '../contracts/boot/stages.ts';
import { createHostFiles } from './hostFiles.ts';

let folder = '';
let cacheDir = '';
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'boot-'));
  cacheDir = join(folder, 'cache');
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

const write = (name: string, source: string) => writeFileSync(join(folder, name), source);
const open = (buildId: string) => createHostFiles({ folder, cacheDir, buildId });

test('compiled code is kept for its own build, beside that of the last few', async () => {
  write('one.js', 'exports.text = require("./other.js").text;');
  write('other.js', 'exports.text = "one";');
  const first = open('a1');
  expect([first.load('./one.js'), first.codeCache.read()]).toEqual([{ text: 'one' }, { kind: 'absent' }]);
  await first.codeCache.persist(cacheDir);
  forget();
  const second = open('a1');
  expect([second.load('./one.js'), second.codeCache.read()]).toEqual([{ text: 'one' }, { kind: 'hit' }]);

  // The engine takes compiled code for any source of the same length, so only the build tells them apart.
  write('other.js', 'exports.text = "two";');
  forget();
  expect(open('a2').load('./one.js')).toEqual({ text: 'two' });

  write('other.js', 'exports.text = "three";');
  writeFileSync(join(cacheDir, 'a1/other.js.cache'), 'no code');
  forget();
  const last = open('a1');
  expect([last.load('./one.js'), last.codeCache.read()]).toEqual([{ text: 'three' }, { kind: 'rejected' }]);
  for (const [index, name] of ['b0', 'b1', 'b2'].entries()) {
    mkdirSync(join(cacheDir, name));
    utimesSync(join(cacheDir, name), 1000 + index, 1000 + index);
  }
  await last.codeCache.persist(cacheDir);
  expect(readdirSync(cacheDir).sort()).toEqual(['a1', 'b1', 'b2']);
  forget();
  const mended = open('a1');
  mended.load('./one.js');
  expect(mended.codeCache.read()).toEqual({ kind: 'hit' });
});

/** As in the next process. */
function forget() {
  const { cache } = createRequire(join(folder, 'one.js'));
  for (const path of Object.keys(cache)) if (path.startsWith(folder)) delete cache[path];
}

test('what a file loads later finds the file itself, and starts no second one', () => {
  write('core.js', 'exports.starts = {}; exports.later = () => require("./shared/later.js");');
  mkdirSync(join(folder, 'shared'));
  write('shared/later.js', 'module.exports = require("../core.js").starts;');
  const { starts, later } = open('a1').load('./core.js') as { starts: object; later(): object };
  expect(later()).toBe(starts);
});

const codeCache: CodeCache = { read: () => ({ kind: 'absent' }), persist: async () => {} };
function boot(stages: Partial<Record<StageName, () => unknown>>) {
  const started: string[] = [];
  const done = bootMain({
    loadAhead: () => Promise.reject(lost),
    runBundle(name) {
      started.push(name);
      return stages[name]?.();
    },
    codeCache,
  });
  return { started, done };
}

test('the second stage waits for the first, and is given their compiled code', async () => {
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
  expect(reported).toEqual([codeCache]);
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

test('a start may end before its first stage, and only an orderly end is quiet', async () => {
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

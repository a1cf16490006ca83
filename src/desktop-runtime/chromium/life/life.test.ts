import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface, type Interface } from 'node:readline';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

// Processes start slowly on a busy machine.
vi.setConfig({ testTimeout: 60_000 });

let root = '';
let dataFolder = '';
const running: ChildProcess[] = [];

beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'life-'));
  // Longer than the address of a socket may be.
  dataFolder = join(root, 'a'.repeat(120));
});
afterEach(() => {
  for (const child of running.splice(0)) child.kill('SIGKILL');
  rmSync(root, { recursive: true, force: true, maxRetries: 5 });
});

interface SmallHost {
  child: ChildProcess;
  next(): Promise<unknown>;
  exit: Promise<number | null>;
}

function start(...args: string[]): SmallHost {
  const child = spawn(
    process.execPath,
    [`${import.meta.dirname}/testing/smallHost.ts`, dataFolder, ...args],
    { stdio: ['ignore', 'pipe', 'inherit'] },
  );
  running.push(child);
  const lines: Interface = createInterface({ input: child.stdout });
  const iterator = lines[Symbol.asyncIterator]();
  return {
    child,
    next: async () => JSON.parse((await iterator.next()).value as string),
    exit: new Promise((resolve) => child.once('exit', resolve)),
  };
}

test('one instance serves a data folder and hears of the others, until it is killed', async () => {
  const first = start();
  expect(await first.next()).toBe('primary');
  const second = start('orvobot://chat', '--quiet');
  expect(await second.next()).toBe('second');
  expect(await second.exit).toBe(0);
  expect(await first.next()).toEqual(['orvobot://chat', '--quiet']);

  first.child.kill('SIGKILL');
  await first.exit;
  // All of them find the dead socket at once.
  const crowd = await Promise.all([start(), start(), start(), start()].map((host) => host.next()));
  expect(crowd.filter((line) => line === 'primary')).toHaveLength(1);
});

test('the next process starts once this one has ended', async () => {
  const first = start();
  await first.next();
  start('again');
  expect(await first.next()).toEqual(['again']);
  expect(await first.next()).toBe('settled');
  expect(await first.exit).toBe(0);
  // Any earlier, and it would have found a primary and left.
  const socket = join(dataFolder, 'primary.sock');
  await expect.poll(() => existsSync(socket)).toBe(true);
  expect(await start('stop').next()).toBe('second');
  await expect.poll(() => existsSync(socket)).toBe(false);
});

test.each([
  ['session ends', 'SIGTERM'],
  ['computer shuts down', 'SIGUSR2'],
] as const)('the app quits in order when the %s', async (_, signal) => {
  const host = start();
  await host.next();
  host.child.kill(signal);
  expect([await host.next(), await host.next(), await host.exit]).toEqual(['shutdown', 'settled', 0]);
});

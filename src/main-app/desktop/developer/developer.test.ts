import { once } from 'node:events';
import { existsSync, mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { SignJWT } from 'jose';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { BoxMigration } from '../../../contracts/host/boxState.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { startControlServer } from './controlServer.ts';
import { armDevBoxControlPlane, type DevBoxOperations } from './dev-box/controlPlane.ts';
import { pullDevBoxImage, splitReference } from './dev-box/imagePull.ts';
import { runDevCommand } from './dev-box/runDevCommand.ts';
import { startDevTokenHandoff } from './devTokenHandoff.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'developer-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

/** A container engine that answers a pull with these lines. */
async function pull(lines: readonly unknown[], status = 200) {
  const dockerSocketPath = join(folder, 'docker.sock');
  const asked: (string | undefined)[] = [];
  const engine = createServer((request, response) => {
    asked.push(request.url);
    response.writeHead(status).end(lines.map((line) => `${JSON.stringify(line)}\r\n`).join(''));
  }).listen(dockerSocketPath);
  await once(engine, 'listening');
  const seen: number[] = [];
  try {
    await pullDevBoxImage({ image: 'registry.test:5000/box', dockerSocketPath }, (percentage) =>
      seen.push(percentage),
    );
    return { seen, asked };
  } catch (error) {
    return { seen, asked, failure: (error as Error).message };
  } finally {
    engine.close();
  }
}
const downloading = (id: string, current: number, total?: number) => ({
  status: 'Downloading',
  id,
  progressDetail: { current, total },
});

test('the progress of a pull only grows, and an error among its lines fails it', async () => {
  const lines = [
    downloading('a', 5),
    downloading('a', 50, 100),
    downloading('b', 0, 100),
    { status: 'Pull complete', id: 'unseen' },
    { status: 'Download complete', id: 'a' },
    downloading('b', 60, 100),
  ];
  expect(await pull(lines)).toEqual({
    seen: [50, 80, 100],
    asked: ['/images/create?fromImage=registry.test%3A5000%2Fbox&tag=latest'],
  });
  expect(await pull([{ error: 'no such image' }, lines[1]])).toMatchObject({
    seen: [50],
    failure: 'no such image',
  });
  expect(await pull([], 500)).toMatchObject({ failure: 'engine pull returned HTTP 500' });
  expect(splitReference('box:dev')).toEqual({ name: 'box', tag: 'dev' });
});

test('a command’s result includes the last of its output', async () => {
  const run = (script: string) => runDevCommand(process.execPath, ['-e', script]);
  expect(await run('console.log("out"); process.exitCode = 3')).toEqual({ isOk: false, output: 'out' });
  const long = await run('process.stdout.write("a".repeat(200_000) + "end")');
  expect([long.isOk, long.output.length, long.output.slice(-3)]).toEqual([true, 200_000, 'end']);
  expect(await runDevCommand(join(folder, 'missing'), [])).toMatchObject({ isOk: false });
});

test('a rebuild of the box keeps its data unless it is reset, and goes on after a restart', async () => {
  const done: string[] = [];
  const phases: BoxMigration['phase'][] = [];
  const note = (name: string) => async () => void done.push(name);
  const operations: DevBoxOperations = {
    pull: note('pull'),
    remove: note('remove'),
    wipe: note('wipe'),
    start: note('start'),
  };
  const plane = {
    containerName: 'box',
    image: 'box',
    imageIsPullable: false,
    gatewayUrl: 'http://127.0.0.1:7070',
    devBoxRoot: folder,
    dockerSocketPath: '',
  };
  const arm = (changes: Partial<DevBoxOperations> = {}) =>
    armDevBoxControlPlane(
      { connect: () => Promise.reject(new Error('unused')) },
      {
        plane,
        env: {},
        log() {},
        emitMigration: ({ phase }) => phases.push(phase),
        emitPullProgress() {},
        operations: { ...operations, ...changes },
      },
    );
  const stuck = arm({ start: () => new Promise(() => {}) });
  expect(await stuck.recreate!({ preserveData: true })).toEqual({ status: 'started-untrackable' });
  expect(await stuck.forceRecreate!()).toEqual({ status: 'rejected', reason: 'in-progress' });
  expect(done.splice(0)).toEqual(['remove']);

  const next = arm();
  await vi.waitFor(() => expect(phases.at(-1)).toBe('done'));
  await vi.waitFor(() => expect(existsSync(join(folder, 'rebuild.json'))).toBe(false));
  expect(done.splice(0)).toEqual(['remove', 'start']);
  await vi.waitFor(async () => expect((await next.forceRecreate!()).status).toBe('started-untrackable'));
  await vi.waitFor(() => expect(done).toEqual(['remove', 'wipe', 'start']));
  await vi.waitFor(() => expect(existsSync(join(folder, 'rebuild.json'))).toBe(false));
});

test('web pages can’t use the control server', async () => {
  const server = await startControlServer(0, { 'POST /reload': (body) => ({ body }) });
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/reload`;
  const ask = (headers = {}) => fetch(url, { method: 'POST', body: '{"a":1}', headers });
  expect(await (await ask()).json()).toEqual({ body: { a: 1 } });
  expect((await ask({ origin: 'https://web.example' })).status).toBe(403);
  expect((await fetch(url)).status).toBe(404);
  server.close();
});

test('developer tools get the token of the authorized account only, and never through a link', async () => {
  const tokenOf = (sub: string) =>
    new SignJWT({ sub }).setProtectedHeader({ alg: 'HS256' }).sign(Buffer.alloc(32));
  const path = join(folder, 'token.json');
  const read = () => (existsSync(path) ? (JSON.parse(readFileSync(path, 'utf8')) as object) : null);
  const clock = createManualClock();
  const accessToken = await tokenOf('ada');
  const getValidAccessToken = vi.fn(async () => accessToken);
  const handoff = startDevTokenHandoff({
    path,
    backendUrl: 'http://b.test',
    auth: { getValidAccessToken },
    clock,
  });
  handoff.noteAuthorizedAccount('ada');
  await vi.waitFor(() => expect(read()).toEqual({ accessToken }));

  getValidAccessToken.mockResolvedValueOnce(await tokenOf('grace'));
  await clock.advance(30_000);
  expect(read()).toEqual({ accessToken });
  rmSync(path);
  await clock.advance(30_000);
  await vi.waitFor(() => expect(read()).toEqual({ accessToken }));
  handoff.noteAuthorizedAccount(undefined);
  await vi.waitFor(() => expect(read()).toBeNull());

  const elsewhere = join(folder, 'elsewhere');
  writeFileSync(elsewhere, '{}');
  symlinkSync(elsewhere, path);
  handoff.noteAuthorizedAccount('ada');
  await clock.advance(30_000);
  await vi.waitFor(() => expect(getValidAccessToken).toHaveBeenCalledTimes(5));
  expect(read()).toEqual({});
  handoff.stop();
});

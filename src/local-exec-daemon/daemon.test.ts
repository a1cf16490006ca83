import type { ChildProcess } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { existsSync, readdirSync, readFileSync, readlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { CONSENT_MISSING } from '../foundation/local-tools/decideUse.ts';
import type { ComputerLine, RequestFrame } from '../local-cloud/user-computer/computer.ts';
import { request } from '../local-cloud/user-computer/errand.ts';
import { SandboxPolicy_Type } from '../proto/duzaziru/v1/agent_tools_pb.js';
import { sleepersOf, uniqueSeconds } from './exec/testing/testComputer.ts';
import { commandFrame, type DaemonRig, openDaemonRig } from './testing/daemonRig.ts';

vi.setConfig({ testTimeout: 90_000, hookTimeout: 90_000 });

// The steps share one daemon, in order.
let rig: DaemonRig;
let daemon: ChildProcess;
let backend: ComputerLine;
beforeAll(async () => {
  rig = await openDaemonRig();
  daemon = rig.startDaemon();
  backend = await rig.backend();
});
afterAll(() => rig[Symbol.asyncDispose]());

const ask = (frame: RequestFrame, line = backend) => request(line, frame, new AbortController().signal);
const approved = (command: string) => commandFrame(command, rig.approve('run-command', command));
const read = (name: string) => readFileSync(join(rig.root, name), 'utf8');
const until = (holds: () => unknown) => vi.waitUntil(holds);
const exists = (name: string) => existsSync(join(rig.root, name));
const waitsFor = (name: string) => `until [ -e ${name} -o ! -d data ]; do sleep 0.05; done`;

test('an approved command runs once, although both transports deliver it', async () => {
  const frame = approved('echo ran >> both');
  const box = await rig.box();
  const outcomes = await Promise.all([ask(frame), ask(frame, box)]);
  expect([read('both'), outcomes.filter(({ exitCode }) => exitCode === 0).length]).toEqual(['ran\n', 1]);
});

test('the backend can authorize a command only while its credential allows that, and the box never can', async () => {
  const claimed = commandFrame('true', { authorizedByStanding: true });
  expect((await ask(claimed)).failure).toBe(CONSENT_MISSING);
  rig.writeCredential(true);
  await until(() => backend.hello?.serverAuthoritative);
  expect((await ask(claimed)).exitCode).toBe(0);
  expect((await ask(claimed, await rig.box())).failure).toBe(CONSENT_MISSING);
  rig.writeCredential(false);
  await until(() => backend.hello?.serverAuthoritative === false);
  expect((await ask(claimed)).failure).toBe(CONSENT_MISSING);
});

test('a damaged frame is answered with a failure, and the daemon goes on', async () => {
  const box = await rig.box();
  const damaged = { case: 'exec', value: { serverMessageJson: '{' } } as const;
  expect((await ask(damaged, box)).failure).toMatch(/damaged/);
  expect((await ask(damaged)).failure).toBeDefined();
  expect((await ask({ case: 'messagesOp', value: { opJson: '{' } })).failure).toMatch(/damaged/);
  expect((await ask(approved('true'), box)).exitCode).toBe(0);
});

test('a command goes on while the cloud is cut off, and its answer arrives', async () => {
  rig.habits.lostAcknowledgements = Infinity;
  const outcome = ask(approved(`echo ran >> cut; ${waitsFor('cut-go')}`));
  await until(() => exists('cut'));
  rig.cutConnections();
  writeFileSync(join(rig.root, 'cut-go'), '');
  expect([(await outcome).exitCode, read('cut')]).toEqual([0, 'ran\n']);
  rig.habits.lostAcknowledgements = 0;
});

test('a large upload is written on either transport, and not without consent', async () => {
  const data = randomBytes(3_000_001);
  for (const [path, line] of Object.entries({ backend, box: await rig.box() })) {
    const upload = (consent: object) => ask({ case: 'upload', value: { path, data, ...consent } }, line);
    expect([(await upload({})).failure, exists(path)]).toEqual([CONSENT_MISSING, false]);
    expect((await upload(rig.approve('write-file', path))).failure).toBeUndefined();
    expect(readFileSync(join(rig.root, path)).equals(data)).toBe(true);
  }
  // A deleted file still takes up disk space while it is open.
  const descriptors = `/proc/${daemon.pid}/fd`;
  await vi.waitFor(() => {
    const opened = readdirSync(descriptors).map((name) => readlinkSync(join(descriptors, name)));
    expect(opened.filter((path) => path.includes('.upload-'))).toEqual([]);
  });
});

test('an approved command runs once across a restart of the cloud, which sends it again', async () => {
  const frame = approved(`echo ran >> restart; ${waitsFor('restart-go')}; touch restart-end`);
  void ask(frame);
  await until(() => exists('restart'));
  await rig.restartCloud(() => {
    writeFileSync(join(rig.root, 'restart-go'), '');
    return until(() => exists('restart-end'));
  });
  backend = await rig.backend();
  for (const line of [backend, await rig.box()]) expect((await ask(frame, line)).failure).toMatch(/already/);
  expect([read('restart'), (await ask(approved('true'))).exitCode]).toEqual(['ran\n', 0]);
});

test('a request ends even if the backend accepts only half of its answers', async () => {
  rig.habits.acceptsHalfOfBatch = true;
  await ask(approved('echo a; echo b >&2'));
  rig.habits.acceptsHalfOfBatch = false;
  expect((await ask(approved('true'))).exitCode).toBe(0);
});

test('a Bot hears that the daemon has died, and the next daemon doesn’t run its command again', async () => {
  const frame = approved(`echo ran >> killed; ${waitsFor('killed-go')}`);
  const outcome = ask(frame);
  await until(() => exists('killed'));
  daemon.kill('SIGKILL');
  writeFileSync(join(rig.root, 'killed-go'), '');
  daemon = rig.startDaemon();
  expect((await outcome).failure).toMatch(/was lost|interrupted/);
  expect([(await ask(frame)).failure, read('killed')]).toEqual([expect.stringMatching(/already/), 'ran\n']);
});

test('a confined command ends when its daemon is killed, and the next daemon cleans up after both', async () => {
  const seconds = uniqueSeconds();
  const command = `echo made > made; touch cloud/made; sleep ${seconds}`;
  const policy = { requestedSandboxPolicy: { type: SandboxPolicy_Type.WORKSPACE_READWRITE } };
  void ask(commandFrame(command, rig.approve('run-command', command), policy));
  await until(() => exists('cloud/made') && sleepersOf(seconds) === 1);
  expect(exists('bin')).toBe(true);
  daemon.kill('SIGKILL');
  await until(() => sleepersOf(seconds) === 0);
  daemon = rig.startDaemon();
  await until(() => exists('made'));
  expect(read('made')).toBe('made\n');
  await until(() => !readdirSync(rig.root).some((name) => /^bin$|^\.orvo-bot-home/.test(name)));
  expect((await ask(approved('true'))).exitCode).toBe(0);
});

test('a second daemon replaces the first once that has finished its work, and the computer stays connected', async () => {
  const outcome = ask(approved(`touch older; ${waitsFor('older-go')}`));
  await until(() => exists('older'));
  const ended = once(daemon, 'exit');
  const { hello } = backend;
  daemon = rig.startDaemon();
  await until(() => backend.hello !== hello);
  writeFileSync(join(rig.root, 'older-go'), '');
  expect((await outcome).exitCode).toBe(0);
  expect(await ended).toEqual([0, null]);
  expect((await ask(approved('true'), await rig.backend())).exitCode).toBe(0);
});

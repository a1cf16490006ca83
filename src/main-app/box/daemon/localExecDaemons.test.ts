import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { realClock } from '../../../foundation/clock.ts';
import { parseLocalExecDaemonDiscovery } from '../../../contracts/daemon/discoveryRecord.ts';
import { localExecStatePaths } from '../../../contracts/daemon/stateFiles.ts';
import { isProcessAlive } from '../../../foundation/system/processAlive.ts';
import { createLocalExecDaemons } from './localExecDaemons.ts';
import { INHERITED_DESCRIPTORS_VARIABLE, passInheritedDescriptors } from './inheritedDescriptors.ts';
import { readProcessCommandLine, readProcessName } from './processLookup.ts';
import { createDaemonStarter } from './startDaemon.ts';

vi.setConfig({ testTimeout: 60_000 });

let folder: string;
const others: ChildProcess[] = [];
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'daemons-'));
});
afterEach(() => {
  for (const other of others.splice(0)) other.kill('SIGKILL');
  rmSync(folder, { recursive: true });
});

/** Makes itself known as the real one does, and shows what it was given. */
const daemonScript = `
  const { writeFileSync } = require('node:fs');
  process.once('message', (handoff) => {
    console.log(JSON.stringify({ handoff, generation: process.env.TAMB_LOCAL_EXEC_GENERATION }));
    process.disconnect();
    writeFileSync(process.env.RECORD, JSON.stringify({ pid: process.pid, startedAt: 1 }));
  });
  setInterval(() => {}, 1000);
`;

const PROXY = 'http://ada:secret@proxy:8080';

function open() {
  const paths = localExecStatePaths(folder);
  const entry = join(folder, 'local-exec-daemon.js');
  writeFileSync(entry, daemonScript);
  const daemons = createLocalExecDaemons({
    paths,
    start: createDaemonStarter({
      program: process.execPath,
      entry,
      environment: { TAMB_HOST_GATEWAY_TOKEN: 'secret', HTTPS_PROXY: PROXY, TAMB_HTTPS_PROXY: PROXY },
      onExit() {},
      clock: realClock,
    }),
    getFilesKey: async () => 'key',
    getMachineId: async () => 'machine-1',
    clock: realClock,
  });
  const spawnDaemon = () =>
    daemons.spawn({ env: { RECORD: paths.discoveryPath }, logPath: join(folder, 'logs/daemon.log') });
  const recordedPid = () =>
    vi.waitFor(() => (JSON.parse(readFileSync(paths.discoveryPath, 'utf8')) as { pid: number }).pid);
  return { paths, daemons, spawnDaemon, recordedPid };
}
const refusal = 'local-exec daemon spawn refused: the account retire marker stands';

test('when an account leaves, its daemons end, their files are removed and no new daemon starts', async () => {
  const { paths, daemons, spawnDaemon, recordedPid } = open();
  await spawnDaemon();
  const pid = await recordedPid();
  expect(JSON.parse(readFileSync(join(folder, 'logs/daemon.log'), 'utf8'))).toEqual({
    handoff: {
      key: 'key',
      computerId: 'machine-1',
      proxies: { HTTPS_PROXY: PROXY, TAMB_HTTPS_PROXY: PROXY },
    },
    generation: '0',
  });
  expect(readFileSync(`/proc/${pid}/environ`, 'utf8')).not.toContain('secret');
  writeFileSync(paths.credentialPath, 'sealed');

  const [retired, spawned] = await Promise.allSettled([daemons.retire(), spawnDaemon()]);
  expect([retired.status, spawned]).toMatchObject(['fulfilled', { reason: { message: refusal } }]);
  expect(isProcessAlive(pid)).toBe(false);
  expect([paths.discoveryPath, paths.credentialPath].filter(existsSync)).toEqual([]);
  expect(readFileSync(paths.accountGenerationPath, 'utf8')).toBe('{"generation":1}');
  await expect(spawnDaemon()).rejects.toThrow(refusal);
  rmSync(paths.accountRetireMarkerPath);
  await spawnDaemon();
  await recordedPid();
  await daemons.retire();
});

test('a process inherits extra open files, and is told which', async () => {
  const target = join(folder, 'handed on');
  writeFileSync(target, 'handed on');
  const child = passInheritedDescriptors(
    'sh',
    ['-c', `cat <&5; printf %s "$${INHERITED_DESCRIPTORS_VARIABLE}"`],
    { env: {}, stdio: ['ignore', 'pipe', 'inherit'] },
    { numbersBeyond: (slots) => [slots + 2], target },
  );
  expect(await text(child.stdout!)).toBe(`handed on${JSON.stringify([{ fd: 5, target }])}`);
});

test('a process that now has a dead daemon’s process id is left alone', async () => {
  const { paths, daemons } = open();
  // Its command line names the daemon's script, too.
  const other = spawn('tail', ['-f', join(folder, 'local-exec-daemon.js')], { stdio: 'ignore' });
  others.push(other);
  await once(other, 'spawn');
  const pid = other.pid!;
  writeFileSync(paths.discoveryPath, JSON.stringify({ pid, startedAt: 1 }));
  await daemons.terminate(pid);
  await daemons.terminate(-1);
  await daemons.retire();
  expect([isProcessAlive(pid), existsSync(paths.discoveryPath)]).toEqual([true, false]);
  expect(await readProcessCommandLine(pid)).toBe(`tail -f ${join(folder, 'local-exec-daemon.js')}`);
  expect([await readProcessName(pid), await readProcessName(2 ** 22 + 1)]).toEqual(['tail', null]);
});

test('retiring the daemons continues after a failed step, and reports it at the end', async () => {
  const { paths, daemons } = open();
  writeFileSync(paths.connectionPath, 'sealed');
  mkdirSync(join(paths.accountRetireMarkerPath, 'in-the-way'), { recursive: true });
  await expect(daemons.retire()).rejects.toThrow('local-exec daemon account retire incomplete');
  expect(existsSync(paths.connectionPath)).toBe(false);
});

const record = { pid: 7, startedAt: 1 };
test.each([
  [{ ...record, extra: 1 }, record],
  [
    { ...record, rejectedAccountScopes: ['a'], generation: 0 },
    { ...record, generation: 0, rejectedAccountScopes: ['a'] },
  ],
  [{ ...record, pid: 0 }, null],
  [{ ...record, startedAt: '1' }, null],
  [{ ...record, generation: 1.5 }, null],
  [{ ...record, rejectedAccountScopes: [''] }, null],
])('the record %j reads as %j', (value, read) => {
  expect(parseLocalExecDaemonDiscovery(value)).toEqual(read);
});

// An approved `true` from the backend's queue through the real daemon and back, against a bare shell; and the memory
// that endless output takes.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { request } from '../src/local-cloud/user-computer/errand.ts';
import { createUserComputerClient } from '../src/local-exec-daemon/provider/backendLine.ts';
import { commandFrame, openDaemonRig, peakMegabytesOf } from '../src/local-exec-daemon/testing/daemonRig.ts';
import { checkRatio, median } from './ratio.ts';

const ROUNDS = 30;
const FLOOD_MIB = 128;

await using rig = await openDaemonRig();
const daemon = rig.startDaemon();
const line = await rig.backend();

async function timed(work: () => Promise<unknown>): Promise<number> {
  const startedAt = performance.now();
  await work();
  return performance.now() - startedAt;
}

function timeCommand(command: string): Promise<number> {
  const frame = commandFrame(command, rig.approve('run-command', command));
  return timed(async () => {
    const { exitCode, failure } = await request(line, frame, AbortSignal.timeout(30_000));
    if (exitCode !== 0) throw new Error(failure);
  });
}

const { env, identity } = rig;
const client = createUserComputerClient(rig.backendUrl, { headers: {} });
const call = () => client.submitOrvoBotUserComputerResponses(identity);
const [ours, bare, trips]: [number[], number[], number[]] = [[], [], []];
for (let round = 0; round < ROUNDS; round++) {
  ours.push(await timeCommand('true'));
  bare.push(await timed(() => once(spawn(env.SHELL, ['--norc', '-c', 'true'], { env }), 'close')));
  // As many as the notice, the poll and the submit.
  trips.push(await timed(() => call().then(call).then(call)));
}

const peakAfter = (mib: number) => timeCommand(`yes | head -c ${mib}M`).then(() => peakMegabytesOf(daemon));
const [short, long] = [await peakAfter(FLOOD_MIB / 8), await peakAfter(FLOOD_MIB)];
checkRatio('peak memory after eight times the output', 'MB', [long], [short], 1.25);

const tripMs = median(trips);
console.log(`the cloud's round trip: ${tripMs.toFixed(2)} ms`);
const own = ours.map((ms) => ms - tripMs);
checkRatio('an approved command, less the round trip', 'ms', own, bare, 3);

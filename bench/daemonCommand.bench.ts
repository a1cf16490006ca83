// An approved `true` from the backend's queue through the real daemon and back, against a bare shell.
import { fork, spawn } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { connectNodeAdapter } from '@connectrpc/connect-node';
import { until } from '../e2e/harness/until.ts';
import { STATE_FOLDER_SETTING, USER_DATA_SETTING } from '../src/contracts/daemon/handoff.ts';
import { localExecStatePaths } from '../src/contracts/daemon/stateFiles.ts';
import { realClock as clock } from '../src/foundation/clock.ts';
import { createApprovalRecorder } from '../src/foundation/local-tools/approvals.ts';
import { localToolConsentPaths } from '../src/foundation/local-tools/paths.ts';
import { listenOnLoopback } from '../src/local-cloud/serving/loopback.ts';
import { createComputerCredentials } from '../src/local-cloud/user-computer/credentials.ts';
import { request } from '../src/local-cloud/user-computer/errand.ts';
import { createRequestQueues } from '../src/local-cloud/user-computer/requestQueue.ts';
import { openAccounts } from '../src/local-cloud/world/accounts.ts';
import { openSavedState } from '../src/local-cloud/world/savedState.ts';
import { createUserComputerClient } from '../src/local-exec-daemon/provider/backendLine.ts';
import { checkRatio, median } from './ratio.ts';

const ROUNDS = 40;
const folder = mkdtempSync(join(tmpdir(), 'tamb-bench-'));
const root = join(folder, 'computer');
mkdirSync(root);

const accounts = openAccounts({ state: openSavedState({ folder: undefined, clock }), clock, setUp() {} });
const account = accounts.ofEmail('ada@example.test');
const credentials = createComputerCredentials({ accounts, clock });
const queues = createRequestQueues(
  { clock, habits: { echoesAfterReply: false, newAccounts: {} } },
  credentials,
);
const backend = createServer(connectNodeAdapter({ routes: queues.methods }));
const backendUrl = await listenOnLoopback(backend, {});

const identity = { machineId: 'm', ...credentials.issue(account, 'm') };
const userComputer = { ...identity, serverAuthoritative: false, accountScope: 'ada' };
writeFileSync(localExecStatePaths(folder).credentialPath, JSON.stringify({ backendUrl, userComputer }));
const env = { PATH: process.env.PATH, HOME: root, SHELL: '/bin/bash' };
const daemon = fork(join(import.meta.dirname, '../src/local-exec-daemon/main.ts'), {
  env: { ...env, [STATE_FOLDER_SETTING]: folder, [USER_DATA_SETTING]: folder },
});
const exited = once(daemon, 'exit');
daemon.send({ key: null, computerId: 'm' });

async function timed(work: () => Promise<unknown>): Promise<number> {
  const startedAt = performance.now();
  await work();
  return performance.now() - startedAt;
}

try {
  const line = await until('the daemon', () => queues.lineOf(account));
  const approvals = createApprovalRecorder(localToolConsentPaths(folder).approvalsPath, clock);
  const client = createUserComputerClient(backendUrl, { headers: {} });
  const call = () => client.submitOrvoBotUserComputerResponses(identity);
  const serverMessageJson = JSON.stringify({ shellStreamArgs: { command: 'true', closeStdin: true } });
  const [ours, bare, trips]: [number[], number[], number[]] = [[], [], []];
  for (let round = 0; round < ROUNDS; round++) {
    const value = { serverMessageJson, approvalId: randomUUID() };
    approvals.record({ id: value.approvalId, action: 'run-command', target: 'true', accountScope: 'ada' });
    const run = async () => {
      const { exitCode, failure } = await request(line, { case: 'exec', value }, AbortSignal.timeout(15_000));
      if (exitCode !== 0) throw new Error(failure);
    };
    ours.push(await timed(run));
    bare.push(await timed(() => once(spawn(env.SHELL, ['-c', 'true'], { env }), 'close')));
    // As many as the notice, the poll and the submit.
    trips.push(await timed(() => call().then(call).then(call)));
  }
  const tripMs = median(trips);
  console.log(`the cloud's round trip: ${tripMs.toFixed(2)} ms`);
  checkRatio(
    'an approved command, less the round trip',
    'ms',
    ours.map((ms) => ms - tripMs),
    bare,
    3,
  );
} finally {
  daemon.kill();
  await exited;
  backend.close().closeAllConnections();
  rmSync(folder, { recursive: true });
}

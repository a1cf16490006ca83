import { type ChildProcess, fork } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { connectNodeAdapter } from '@connectrpc/connect-node';
import { WebSocketServer } from 'ws';
import { localExecPaths } from '../../contracts/daemon/gatewayConnection.ts';
import {
  type LocalExecDaemonHandoff,
  STATE_FOLDER_SETTING,
  USER_DATA_SETTING,
} from '../../contracts/daemon/handoff.ts';
import { localExecStatePaths } from '../../contracts/daemon/stateFiles.ts';
import { realClock as clock } from '../../foundation/clock.ts';
import { writeFileAtomicSync } from '../../foundation/durable/atomicWrite.ts';
import type { LocalToolAction } from '../../foundation/local-tools/actions.ts';
import { createApprovalRecorder } from '../../foundation/local-tools/approvals.ts';
import { localToolConsentPaths } from '../../foundation/local-tools/paths.ts';
import { MINUTE_MS } from '../../foundation/timing/durations.ts';
import { answerJson, listenOnLoopback } from '../../local-cloud/serving/loopback.ts';
import { lineOfSocket } from '../../local-cloud/user-computer/boxSocket.ts';
import type { ComputerHabits, ComputerLine } from '../../local-cloud/user-computer/computer.ts';
import { createComputerCredentials } from '../../local-cloud/user-computer/credentials.ts';
import { createRequestQueues } from '../../local-cloud/user-computer/requestQueue.ts';
import { openAccounts } from '../../local-cloud/world/accounts.ts';
import { openSavedState } from '../../local-cloud/world/savedState.ts';

const accountScope = 'ada';

async function found<Found>(look: () => Found | undefined): Promise<Found> {
  for (let looks = 0; looks < 3000; looks++) {
    const value = look();
    if (value) return value;
    await delay(20);
  }
  throw new Error('The daemon didn’t connect');
}

/** The real daemon process and the local cloud's ends of both its transports, without the app. */
export async function openDaemonRig() {
  const root = mkdtempSync(join(tmpdir(), 'tamb-daemon-'));
  const [stateFolder, userData] = [join(root, 'state'), join(root, 'data')];
  for (const folder of [stateFolder, userData]) mkdirSync(folder);
  const paths = localExecStatePaths(stateFolder);
  const approvals = createApprovalRecorder(localToolConsentPaths(userData).approvalsPath, clock);

  const accounts = openAccounts({ state: openSavedState({ folder: undefined, clock }), clock, setUp() {} });
  const account = accounts.ofEmail('ada@example.test');
  const credentials = createComputerCredentials({ accounts, clock });
  const computer: ComputerHabits = {};
  const habits = { echoesAfterReply: false, newAccounts: {}, computer };
  const queues = createRequestQueues({ clock, habits }, credentials);
  const serveMethods = connectNodeAdapter({ routes: queues.methods });
  const server = createServer((request, response) =>
    request.url === localExecPaths.exchange
      ? answerJson(response, 200, { baseUrl: backendUrl })
      : serveMethods(request, response),
  );
  const backendUrl = await listenOnLoopback(server, {});
  const sockets = new WebSocketServer({ server, maxPayload: 0 });
  let boxLine: ComputerLine | undefined;
  sockets.on('connection', (socket) => (boxLine = lineOfSocket(socket)));

  const identity = { machineId: 'm', ...credentials.issue(account, 'm') };
  const writeCredential = (serverAuthoritative: boolean) => {
    const userComputer = { ...identity, serverAuthoritative, accountScope };
    writeFileAtomicSync(
      paths.credentialPath,
      JSON.stringify({ backendUrl, credential: 'box', userComputer }),
    );
  };
  writeCredential(false);
  // In place of a supervisor's heartbeat, which a busy test would be late with.
  writeFileAtomicSync(paths.updateLeasePath, JSON.stringify({ until: clock.now() + 10 * MINUTE_MS }));
  const env = { PATH: process.env.PATH, HOME: root, SHELL: '/bin/bash' };
  const daemons: ChildProcess[] = [];

  return {
    root,
    env,
    server,
    backendUrl,
    identity,
    habits: computer,
    writeCredential,
    backend: () => found(() => queues.lineOf(account)),
    /** The daemon finds it by exchanging its credential. */
    box: () => found(() => boxLine),
    startDaemon(): ChildProcess {
      const daemon = fork(join(import.meta.dirname, '../main.ts'), {
        env: { ...env, [STATE_FOLDER_SETTING]: stateFolder, [USER_DATA_SETTING]: userData },
        execArgv: [],
        stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
      });
      daemon.send({ key: null, computerId: 'm', proxies: {} } satisfies LocalExecDaemonHandoff);
      daemons.push(daemon);
      return daemon;
    },
    approve(action: LocalToolAction, target: string) {
      const approvalId = randomUUID();
      approvals.record({ id: approvalId, action, target, accountScope });
      return { approvalId };
    },
    async [Symbol.asyncDispose]() {
      await Promise.all(daemons.filter((daemon) => daemon.kill()).map((daemon) => once(daemon, 'exit')));
      server.close().closeAllConnections();
      rmSync(root, { recursive: true });
    },
  };
}
export type DaemonRig = Awaited<ReturnType<typeof openDaemonRig>>;

export const commandFrame = (command: string, consent: object) =>
  ({
    case: 'exec',
    value: { serverMessageJson: JSON.stringify({ shellStreamArgs: { command } }), ...consent },
  }) as const;

/** The most memory that the process has held so far. */
export const peakMegabytesOf = ({ pid }: ChildProcess): number =>
  (Number(/VmHWM:\s+(\d+)/.exec(readFileSync(`/proc/${pid}/status`, 'utf8'))?.[1]) * 1024) / 1e6;

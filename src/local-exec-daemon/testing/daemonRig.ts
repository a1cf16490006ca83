import { type ChildProcess, fork } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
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
import { localToolConsentPaths } from '../../foundation/local-tools/consentFiles.ts';
import { MINUTE_MS } from '../../foundation/timing/durations.ts';
import type { ComputerHabits } from '../../local-cloud/user-computer/computer.ts';
import { startRigCloud } from './rigCloud.ts';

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
  const [stateFolder, userData, temporary] = [join(root, 'state'), join(root, 'data'), join(root, 'tmp')];
  for (const folder of [stateFolder, userData, temporary]) mkdirSync(folder);
  const paths = localExecStatePaths(stateFolder);
  const approvals = createApprovalRecorder(localToolConsentPaths(userData).approvalsPath, clock);

  const computer: ComputerHabits = {};
  const startCloud = () => startRigCloud(join(root, 'cloud'), computer);
  let cloud = await startCloud();
  const { backendUrl } = cloud;

  const identity = { machineId: 'm', ...cloud.issueCredential('m') };
  const writeCredential = (serverAuthoritative: boolean) => {
    const userComputer = { ...identity, serverAuthoritative, accountScope };
    writeFileAtomicSync(
      paths.credentialPath,
      JSON.stringify({ backendUrl, credential: 'box', userComputer }),
    );
  };
  writeCredential(false);
  // Replaces the supervisor's heartbeat, which a busy test would send too late.
  writeFileAtomicSync(paths.updateLeasePath, JSON.stringify({ until: clock.now() + 10 * MINUTE_MS }));
  const env = { PATH: process.env.PATH, HOME: root, SHELL: '/bin/bash', TMPDIR: temporary };
  const daemons: ChildProcess[] = [];

  return {
    root,
    env,
    cutConnections: () => cloud.cutConnections(),
    /** The cloud comes back at the same port, with what it had saved. */
    async restartCloud(whileDown: () => unknown) {
      await cloud.stop();
      await whileDown();
      cloud = await startCloud();
    },
    backendUrl,
    identity,
    habits: computer,
    writeCredential,
    backend: () => found(() => cloud.backendLine()),
    /** The daemon finds the box by exchanging its credential. */
    box: () => found(() => cloud.boxLine()),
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
      await cloud.stop();
      rmSync(root, { recursive: true });
    },
  };
}
export type DaemonRig = Awaited<ReturnType<typeof openDaemonRig>>;

export const commandFrame = (command: string, consent: object, args: object = {}) =>
  ({
    case: 'exec',
    value: { serverMessageJson: JSON.stringify({ shellStreamArgs: { command, ...args } }), ...consent },
  }) as const;

/** The most memory that the process has held so far. */
export const peakMegabytesOf = ({ pid }: ChildProcess): number =>
  (Number(/VmHWM:\s+(\d+)/.exec(readFileSync(`/proc/${pid}/status`, 'utf8'))?.[1]) * 1024) / 1e6;

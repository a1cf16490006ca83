import type { ChildProcess } from 'node:child_process';
import { closeSync } from 'node:fs';
import type { Env } from '../../../desktop-runtime/contract/values.ts';
import { elapsedMs, type Clock } from '../../../foundation/clock.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { proxyVariablesOf } from '../../../foundation/network/proxyVariables.ts';
import { daemonEnvironment } from '../../../contracts/daemon/daemonEnvironment.ts';
import type { LocalExecDaemonHandoff } from '../../../contracts/daemon/handoff.ts';
import { openDaemonLog } from './daemonLog.ts';
import { passInheritedDescriptors } from './inheritedDescriptors.ts';

export interface DaemonStart {
  env: Env;
  logPath: string;
  handoff: Omit<LocalExecDaemonHandoff, 'proxies'>;
  onStarted(pid: number): void;
  onExited(pid: number): void;
}
/** Settles once the process exists, and fails when none could be made. */
export type StartDaemon = (start: DaemonStart) => Promise<void>;

export interface DaemonExit {
  pid: number;
  code: number | null;
  signal: string | null;
  uptimeMs: number;
}

export interface DaemonStarterDeps {
  program: string;
  entry: string;
  /** What every child of the app gets. */
  environment: Env;
  onExit(exit: DaemonExit): void;
  clock: Clock;
}

/** Starts the daemon as a process of its own, which goes on when the app has ended. */
export const createDaemonStarter =
  ({ program, entry, environment, onExit, clock }: DaemonStarterDeps): StartDaemon =>
  async ({ env, logPath, handoff, onStarted, onExited }) => {
    const log = openDaemonLog(logPath);
    let child: ChildProcess;
    try {
      child = passInheritedDescriptors(program, ['--disable-sigusr1', entry], {
        detached: true,
        env: daemonEnvironment({ ...environment, ...env }),
        stdio: ['ignore', log, log, 'ipc'],
      });
    } finally {
      closeSync(log);
    }
    const { pid } = child;
    if (pid !== undefined) onStarted(pid);
    const startedAt = clock.monotonicNow();
    const isSpawned = Promise.withResolvers<void>();
    child.once('spawn', isSpawned.resolve);
    child.on('error', (error) => {
      reportDesktopEdgeFailure('local-exec', 'spawn', error);
      isSpawned.reject(error);
    });
    child.once('exit', (code, signal) => {
      if (pid === undefined) return;
      onExited(pid);
      onExit({ pid, code, signal, uptimeMs: elapsedMs(startedAt, clock.monotonicNow()) });
    });
    await isSpawned.promise;
    child.send(
      { ...handoff, proxies: proxyVariablesOf(environment) } satisfies LocalExecDaemonHandoff,
      (error) => {
        if (error) reportDesktopEdgeFailure('local-exec', 'file-key-handoff', error);
      },
    );
    child.channel?.unref();
    child.unref();
  };

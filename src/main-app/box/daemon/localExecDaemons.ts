import { existsSync, mkdirSync, rmSync } from 'node:fs';
import { uptime } from 'node:os';
import { dirname } from 'node:path';
import type { Clock } from '../../../foundation/clock.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { areJsonValuesEqual } from '../../../foundation/validate/json.ts';
import { ACCOUNT_GENERATION_SETTING } from '../../../contracts/daemon/handoff.ts';
import { type SealedFile, sealStateFile } from '../../../contracts/daemon/sealedFiles.ts';
import type { LocalExecStatePaths } from '../../../contracts/daemon/stateFiles.ts';
import type { DaemonLaunchRequest } from '../../../contracts/coordinator/control.ts';
import { isProcessAlive } from '../../../foundation/system/processAlive.ts';
import { createStaleGuard, type IsStale } from '../../../foundation/tasks/staleGuard.ts';
import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { openAccountGeneration, readDiscovery, writeAccountRetireMarker } from './daemonFiles.ts';
import { isLocalExecDaemonProcess, terminateProcessById } from './processLookup.ts';
import type { StartDaemon } from './startDaemon.ts';

/** The processes that act on this computer for the user's Bots. */
export interface LocalExecDaemons {
  /** Settles once the process exists. Refused from an account's departure until the next one's supervisor starts. */
  spawn(request: DaemonLaunchRequest): Promise<void>;
  /** Ends all of them and removes their credential and connection files, because their account has left. */
  retire(): Promise<void>;
  /** If another process has this number by now, it is left alone. */
  terminate(pid: number): Promise<void>;
  /** Seals a text with the key that each daemon is handed. */
  seal(text: string): Promise<SealedFile>;
}

export interface LocalExecDaemonsDeps {
  paths: LocalExecStatePaths;
  start: StartDaemon;
  getFilesKey(): Promise<string | null>;
  getMachineId(): Promise<string>;
  isDaemonProcess?(pid: number): Promise<boolean>;
  /** A daemon of an earlier start of the app was ended by force, while nobody watched it. */
  onFoundDead?(): void;
  clock: Clock;
}

export function createLocalExecDaemons(deps: LocalExecDaemonsDeps): LocalExecDaemons {
  const { paths, clock, isDaemonProcess = isLocalExecDaemonProcess } = deps;
  const accountGeneration = openAccountGeneration(paths.accountGenerationPath);
  const started = new Set<number>();
  /** Daemons that this host has ended, or has seen end. */
  const ended = new Set<number>();
  /** A spawn that began before a retire must not succeed after it. */
  const retires = createStaleGuard();
  const changes = createTaskQueue();

  const requireNoRetire = (wasRetired: IsStale) => {
    if (wasRetired() || existsSync(paths.accountRetireMarkerPath))
      throw new Error('local-exec daemon spawn refused: the account retire marker stands');
  };
  const clearDeadRecord = (dead: DaemonLaunchRequest['deadDaemonRecord']) => {
    if (dead && isProcessAlive(dead.pid) && areJsonValuesEqual(readDiscovery(paths.discoveryPath), dead))
      rmSync(paths.discoveryPath, { force: true });
  };
  const noteDead = (dead: DaemonLaunchRequest['deadDaemonRecord']) => {
    if (!dead || ended.has(dead.pid)) return;
    ended.add(dead.pid);
    // A restart of the computer ends every process.
    const hasRestarted = dead.startedAt < clock.now() - uptime() * 1000;
    if (!hasRestarted && !isProcessAlive(dead.pid)) deps.onFoundDead?.();
  };
  const terminate = async (pid: number) => {
    ended.add(pid);
    if (isProcessAlive(pid) && (await isDaemonProcess(pid))) await terminateProcessById(pid, clock);
  };

  return {
    terminate,
    seal: async (text) => sealStateFile(text, await deps.getFilesKey()),
    async spawn({ env, logPath, deadDaemonRecord }) {
      const wasRetired = retires.watch();
      requireNoRetire(wasRetired);
      noteDead(deadDaemonRecord);
      mkdirSync(dirname(logPath), { recursive: true });
      const [key, computerId] = await Promise.all([
        deps.getFilesKey(),
        deps.getMachineId().catch((error: unknown) => {
          reportDesktopEdgeFailure('local-exec', 'machine-id', error);
          throw error;
        }),
      ]);
      await changes.run(async () => {
        requireNoRetire(wasRetired);
        clearDeadRecord(deadDaemonRecord);
        await deps.start({
          env: { ...env, [ACCOUNT_GENERATION_SETTING]: String(accountGeneration.read()) },
          logPath,
          handoff: { key, computerId },
          onStarted: (pid) => void started.add(pid),
          onExited(pid) {
            started.delete(pid);
            ended.add(pid);
          },
        });
      });
    },
    retire: () =>
      changes.run(async () => {
        retires.invalidate();
        const failures: unknown[] = [];
        const attempt = async (step: () => unknown) => {
          try {
            await step();
          } catch (error) {
            failures.push(error);
          }
        };
        await attempt(accountGeneration.advance);
        await attempt(() => writeAccountRetireMarker(paths.accountRetireMarkerPath, clock.now()));
        const recorded = readDiscovery(paths.discoveryPath)?.pid;
        for (const pid of new Set([...(recorded === undefined ? [] : [recorded]), ...started]))
          await attempt(() => terminate(pid));
        for (const path of [paths.discoveryPath, paths.credentialPath, paths.connectionPath])
          await attempt(() => rmSync(path, { force: true }));
        if (failures.length > 0)
          throw new AggregateError(failures, 'local-exec daemon account retire incomplete');
      }),
  };
}

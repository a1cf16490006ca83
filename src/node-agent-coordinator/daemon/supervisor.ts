import { GATEWAY_PAUSES, type GatewayPauseState } from '../../contracts/coordinator/gatewayPause.ts';
import { HEARTBEAT_MS, localExecStatePaths } from '../../contracts/daemon/stateFiles.ts';
import { type Clock, realClock } from '../../foundation/clock.ts';
import { writeFileAtomic } from '../../foundation/durable/atomicWrite.ts';
import { errorLogTag } from '../../foundation/errors/errorText.ts';
import { createTaskQueue } from '../../foundation/tasks/taskQueue.ts';
import { createPollingPolicy } from '../../foundation/timing/polling.ts';
import type { DaemonSupervisor } from '../routing/ports.ts';
import { beginAccountLife } from './accountLife.ts';
import { type ConnectionRefusal, createConnectionFile } from './connectionFile.ts';
import { createCredentialFile } from './credentialFile.ts';
import { createDaemonKeeper, type DaemonKeeper } from './daemonKeeper.ts';
import { probeDaemon } from './probe.ts';
import { createSupervisorContext, type SupervisorControl } from './supervisorContext.ts';

/** Every pause and every refusal withholds the box credential. These stop the daemon as well. */
const STOPS_DAEMON = new Set<GatewayPauseState | ConnectionRefusal | undefined>([
  'client-pause',
  'access_denied',
]);

export interface LocalExecSupervisor extends DaemonSupervisor {
  /** Leaves the daemon running, for the next supervisor to adopt. */
  dispose(): void;
}

/**
 * Keeps the local execution daemon in step with the account. Each tick refreshes the daemon's two files and then
 * looks after the process. Refreshes wait for the host and so run beside each other: a pause makes those that are
 * under way lose their writes. Work on the process runs one task at a time.
 */
export function createLocalExecSupervisor(deps: {
  control: SupervisorControl;
  folder: string;
  appVersion: string;
  env: NodeJS.ProcessEnv;
  clock?: Clock;
  log(line: string): void;
}): LocalExecSupervisor {
  const { control, appVersion, clock = realClock } = deps;
  const log = (line: string) => deps.log(`local-exec supervisor: ${line}`);
  const logFailure = (error: unknown) => log(`failed: ${errorLogTag(error)}`);
  const paths = localExecStatePaths(deps.folder);
  const context = createSupervisorContext({ control, paths, appVersion, clock, log });
  const connection = createConnectionFile(context);
  const credential = createCredentialFile(context);
  const processWork = createTaskQueue();
  const beats = createTaskQueue();
  const disposal = new AbortController();
  let keeper: DaemonKeeper | undefined;
  let hasStarted = false;
  let pause: GatewayPauseState | undefined;
  let refusal: ConnectionRefusal | undefined;
  /** Whether the user is away. The heartbeat says so, paused or not. */
  let isAway = false;

  const isOver = () => disposal.signal.aborted || context.isRetired();
  const isDaemonForbidden = () => STOPS_DAEMON.has(pause) || STOPS_DAEMON.has(refusal);
  const stamp = (path: string, facts?: { isAway: boolean }) =>
    writeFileAtomic(path, JSON.stringify({ at: clock.now(), ...facts }), { mode: 0o600 });

  const supervise = () =>
    processWork.run(async () => {
      if (isOver()) return;
      if (isDaemonForbidden()) await keeper?.stop();
      else if (credential.isWritten()) await keeper?.tick();
    });
  const withholdBox = async () => {
    connection.remove();
    await credential.withholdBoxCredential();
    if (isDaemonForbidden()) await supervise();
    // The daemon may have exchanged its credential just before, and written the file again.
    if (pause ?? refusal) connection.remove();
  };
  const refreshConnection = async () => {
    if (pause || !connection.isDue()) return;
    const outcome = await connection.refresh();
    if (outcome === 'unknown' || outcome === refusal) return;
    refusal = outcome === 'resolved' ? undefined : outcome;
    if (refusal) await withholdBox();
  };
  /** Doesn't wait for the box: the backend's Bots can use this computer without it. */
  const refreshCredential = async () => {
    const { rejectedAccountScopes = [] } = probeDaemon(paths.discoveryPath).record ?? {};
    if (!isDaemonForbidden())
      await credential.refresh({ rejectedAccountScopes, isParked: (pause ?? refusal) !== undefined });
    await supervise();
  };
  /** One after the other, or the older of two that are written at once may stay. */
  const beat = () =>
    beats.run(async () => {
      if (!isDaemonForbidden()) await stamp(paths.supervisorHeartbeatPath, { isAway });
    });
  const attempt = async (step: () => Promise<void>) => {
    if (!isOver()) await step().catch(logFailure);
  };

  return {
    start() {
      if (hasStarted || disposal.signal.aborted) return;
      hasStarted = true;
      try {
        keeper = createDaemonKeeper(context, beginAccountLife(paths, deps.env, log));
      } catch (error) {
        return logFailure(error);
      }
      const refreshPolicy = createPollingPolicy({
        name: 'local-exec-refresh',
        intervalMs: HEARTBEAT_MS,
        clock,
      });
      for (const step of [beat, refreshConnection, refreshCredential])
        refreshPolicy.start(() => attempt(step), disposal.signal);
    },
    async setPaused(state) {
      const next = GATEWAY_PAUSES[state].paused ? state : undefined;
      const wasAway = isAway;
      isAway = state === 'away' || state === 'away-park';
      const telling = keeper && isAway !== wasAway ? attempt(beat) : undefined;
      if (next === pause) return telling;
      pause = next;
      if (pause) {
        await Promise.all([telling, attempt(withholdBox)]);
        return;
      }
      if (!keeper) return;
      credential.makeDue();
      // Not awaited: the host holds a person's call back until this has been answered.
      for (const step of [beat, refreshConnection, refreshCredential]) void attempt(step);
    },
    noteBoxConnected() {
      connection.makeDue();
      if (keeper) void attempt(refreshConnection);
    },
    async noteBackendReturn() {
      if (!isOver()) await stamp(paths.backendReturnPath);
    },
    dispose() {
      disposal.abort();
      connection.dropRefreshes();
      credential.dropRefreshes();
    },
  };
}

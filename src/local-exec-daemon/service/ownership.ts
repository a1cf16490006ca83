import { existsSync } from 'node:fs';
import { parseLocalExecDaemonDiscovery } from '../../contracts/daemon/discoveryRecord.ts';
import {
  type LocalExecStatePaths,
  readStateFile,
  SUPERVISED_WINDOW_MS,
} from '../../contracts/daemon/stateFiles.ts';
import type { Clock } from '../../foundation/clock.ts';
import { isProcessAlive } from '../../foundation/system/processAlive.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { decideDaemonKeepOrExit } from './keepOrExit.ts';

export type OwnershipLoss = 'retired' | 'superseded' | 'unsupervised';

export const OWNERSHIP_CHECK_MS = 2_000;
/** A gap of this length between two checks means that the computer slept. */
const SLEEP_GAP_MS = 5 * OWNERSHIP_CHECK_MS;

function readNumber(path: string, field: string): number | undefined {
  const record = readStateFile(path);
  const value = isUnknownRecord(record) ? record[field] : undefined;
  return typeof value === 'number' ? value : undefined;
}

/** Tells from the state files whether this daemon is still wanted. */
export function createOwnership(deps: {
  paths: LocalExecStatePaths;
  generation: number | undefined;
  startedAt: number;
  clock: Clock;
}) {
  const { paths, generation, startedAt, clock } = deps;
  let checkedAt = startedAt;
  let toleratedUntilMs: number | undefined;
  let supersededAt: number | undefined;

  const heartbeatAt = () => readNumber(paths.supervisorHeartbeatPath, 'at');
  /** The next account's supervisor removes the marker, but the generation stays raised. */
  const isRetired = () =>
    existsSync(paths.accountRetireMarkerPath) ||
    (generation !== undefined &&
      (readNumber(paths.accountGenerationPath, 'generation') ?? generation) !== generation);
  /** Whether a younger daemon has started. Of two, the younger stays. */
  const isSuperseded = () => {
    const other = parseLocalExecDaemonDiscovery(readStateFile(paths.discoveryPath));
    return (
      other !== null && other.pid !== process.pid && other.startedAt >= startedAt && isProcessAlive(other.pid)
    );
  };

  return {
    isRetired,
    isSuperseded,
    isSupervised: () => clock.now() - (heartbeatAt() ?? 0) <= SUPERVISED_WINDOW_MS,
    check(inflightCount: number): OwnershipLoss | undefined {
      if (isRetired()) return 'retired';
      const nowMs = clock.now();
      if (nowMs - checkedAt > SLEEP_GAP_MS) toleratedUntilMs = nowMs + SUPERVISED_WINDOW_MS;
      checkedAt = nowMs;
      supersededAt = isSuperseded() ? (supersededAt ?? nowMs) : undefined;
      const until = readNumber(paths.updateLeasePath, 'until');
      const decision = decideDaemonKeepOrExit({
        nowMs,
        heartbeat: { at: heartbeatAt() ?? startedAt },
        staleHeartbeatToleratedUntilMs: toleratedUntilMs,
        lease: until === undefined ? undefined : { until },
        inflightCount,
        supersededForMs: supersededAt === undefined ? undefined : nowMs - supersededAt,
      });
      if (decision === 'keep') return undefined;
      return supersededAt === undefined ? 'unsupervised' : 'superseded';
    },
  };
}

import { SUPERVISED_WINDOW_MS } from '../../contracts/daemon/stateFiles.ts';

const INFLIGHT_GRACE_MS = 120_000;

export interface KeepOrExitInput {
  nowMs: number;
  heartbeat: { at: number };
  supervisedWindowMs?: number;
  /** After the computer has slept, the supervisor needs a moment to be heard again. */
  staleHeartbeatToleratedUntilMs?: number | undefined;
  lease?: { until: number } | undefined;
  inflightCount?: number;
  inflightGraceMs?: number;
  /** How long ago another daemon took this one's place. */
  supersededForMs?: number | undefined;
}

export function decideDaemonKeepOrExit(input: KeepOrExitInput): 'keep' | 'exit' {
  const { nowMs, heartbeat, lease, supersededForMs, staleHeartbeatToleratedUntilMs = nowMs } = input;
  const {
    supervisedWindowMs = SUPERVISED_WINDOW_MS,
    inflightCount = 0,
    inflightGraceMs = INFLIGHT_GRACE_MS,
  } = input;
  const mayFinish = (overdueMs: number) => inflightCount > 0 && overdueMs <= inflightGraceMs;
  if (supersededForMs !== undefined) return mayFinish(supersededForMs) ? 'keep' : 'exit';
  const overdueMs = nowMs - heartbeat.at - supervisedWindowMs;
  const isExcused = nowMs < staleHeartbeatToleratedUntilMs || (lease !== undefined && lease.until > nowMs);
  return overdueMs <= 0 || isExcused || mayFinish(overdueMs) ? 'keep' : 'exit';
}

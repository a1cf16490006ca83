import { useEffect, useState } from 'react';
import type { CloudAgentInfo, RunStatus } from '../../../contracts/coordinator/cloudAgents.ts';
import { createDebouncePolicy } from '../../../foundation/timing/debounce.ts';
import { useClient } from '../useClient.tsx';
import { keyOfRuns, useCloudAgentInfos } from './useCloudAgentInfos.ts';

/** A run that a Bot has started, as the Bot's conversation tells of it. */
export interface CloudAgentLaunch {
  bcId: string;
  title: string;
  launchedAtMs: number | null;
}

export interface CodingAgentRow {
  bcId: string;
  name: string;
  state: RunStatus | 'merged' | 'failed';
  isWorking: boolean;
  lastActivityAtMs: number | null;
  info?: CloudAgentInfo | undefined;
}

const SETTLE_GRACE_MS = 600;
const noRows: readonly CodingAgentRow[] = [];

function stateOf({ status, prState }: CloudAgentInfo): CodingAgentRow['state'] {
  if (status === 'error') return 'failed';
  return status === 'finished' && prState === 'merged' ? 'merged' : status;
}

function codingAgentRowOf(
  { bcId, title, launchedAtMs }: CloudAgentLaunch,
  info: CloudAgentInfo | undefined,
  fallbackName: string,
): CodingAgentRow {
  const state = info ? stateOf(info) : 'unknown';
  return {
    bcId,
    name: info?.name.trim() || title.trim() || fallbackName,
    state,
    isWorking: state === 'creating' || state === 'running',
    lastActivityAtMs: info?.lastActivityAtMs ?? launchedAtMs,
    info,
  };
}

/** The rows appear together, and those that are shown stay until new ones are known. */
export function useCodingAgentRows(
  agentId: string,
  launches: readonly CloudAgentLaunch[],
  fallbackName: string,
): { rows: readonly CodingAgentRow[]; isPainted: boolean } {
  const { clock } = useClient();
  const key = keyOfRuns(launches.map(({ bcId }) => bcId));
  const { byId, isSettled } = useCloudAgentInfos(launches.map(({ bcId }) => bcId));
  const set = `${agentId}\n${key}`;
  const [graceFor, setGraceFor] = useState<string | null>(null);
  useEffect(() => {
    if (isSettled) return;
    const policy = createDebouncePolicy({
      name: 'coding-agents-settle-grace',
      delayMs: SETTLE_GRACE_MS,
      clock,
    });
    const end = policy.wrap(() => setGraceFor(set));
    end();
    return end.dispose;
  }, [clock, isSettled, set]);

  const isLive = isSettled || graceFor === set;
  const [kept, setKept] = useState<{ agentId: string; set: string; launches: readonly CloudAgentLaunch[] }>();
  if (isLive && kept?.set !== set) setKept({ agentId, set, launches });
  const shown = isLive ? launches : kept?.agentId === agentId ? kept.launches : null;
  const rows = shown?.map((launch) => codingAgentRowOf(launch, byId.get(launch.bcId), fallbackName));
  return { rows: rows ?? noRows, isPainted: shown !== null };
}

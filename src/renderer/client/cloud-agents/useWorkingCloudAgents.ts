import { useMemo } from 'react';
import type { AgentTask } from '../activity/threadMarks.ts';
import { canBeStopped } from './cloudAgentRuns.ts';
import { useCloudAgentInfos } from './useCloudAgentInfos.ts';

/** Those of the open threads' cloud agents that are at work. */
export function useWorkingCloudAgents(
  tasks: readonly Partial<Pick<AgentTask, 'status' | 'cloudAgentKsIds'>>[],
): readonly string[] {
  const { infos } = useCloudAgentInfos(
    tasks.flatMap(({ status, cloudAgentKsIds = [] }) => (status === 'done' ? [] : cloudAgentKsIds)),
  );
  return useMemo(() => infos.filter(canBeStopped).map(({ bcId }) => bcId), [infos]);
}

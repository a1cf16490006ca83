import { useEffect, useRef } from 'react';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { fileKindOf } from '../../../foundation/model/files/fileKinds.ts';
import { useClient } from '../useClient.tsx';

type Report = ArgsOf<'reportCloudAgentArtifact'>;
export type ArtifactLoadStatus = 'pending' | 'ready' | 'retryable' | 'failed';

/** For pictures and films, which can always be tried again. */
export const mediaLoadStatuses = { loading: 'pending', ready: 'ready', failed: 'retryable' } as const;

/** Where the box keeps what runs have left. */
const RUN_FOLDERS = /^\/cloud-agents\/([^/]+)\//;

const terminalStages = { ready: 'loaded', failed: 'load_failed' } as const;

function kindOf(path: string): Report['kind'] {
  const kind = fileKindOf(path);
  if (kind === 'image' || kind === 'video') return kind;
  return path.endsWith('.log') ? 'log' : 'file';
}

/**
 * Reports how the opening of one artifact went, each stage once. A failure that can be tried again counts only when the
 * user leaves the artifact.
 */
export function createArtifactStages(report: (source: string, stage: Report['stage']) => void) {
  const reported = new Set<string>();
  const parked = new Set<string>();
  const once = (source: string, stage: Report['stage']) => {
    const key = `${stage === 'clicked' ? 'clicked' : 'terminal'}|${source}`;
    if (reported.has(key)) return;
    reported.add(key);
    report(source, stage);
  };
  return {
    note(source: string, status: ArtifactLoadStatus): void {
      if (!RUN_FOLDERS.test(source)) return;
      if (status === 'retryable') parked.add(source);
      else if (status !== 'pending') parked.delete(source);
      once(source, 'clicked');
      if (status === 'ready' || status === 'failed') once(source, terminalStages[status]);
    },
    leave(source: string): void {
      if (parked.delete(source)) once(source, 'load_failed');
    },
  };
}

export function useCloudAgentArtifactStages(
  agentId: string | undefined,
  source: string,
  status: ArtifactLoadStatus,
): void {
  const { cloudAgents, reports } = useClient();
  const stages = useRef<ReturnType<typeof createArtifactStages>>(null);
  useEffect(() => {
    if (!agentId) return;
    stages.current ??= createArtifactStages((path, stage) => {
      const bcId = cloudAgents.knownRunId(RUN_FOLDERS.exec(path)?.[1] ?? '');
      if (bcId) reports.reportCloudAgentArtifact({ stage, agentId, bcId, kind: kindOf(path) });
    });
    stages.current.note(source, status);
  }, [cloudAgents, reports, agentId, source, status]);
  useEffect(() => () => stages.current?.leave(source), [source]);
}

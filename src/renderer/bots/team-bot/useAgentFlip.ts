import { useLayoutEffect, useRef, useState } from 'react';
import { captureError } from '../../platform/errorReports.ts';

export interface AgentWriteOptions<Pending extends string, Result> {
  agentId: string;
  pending: Pending;
  flip(agentId: string): Promise<Result>;
  settled(result: Result): boolean;
  captureTag: string;
  /** Gets no error when the call succeeded but its result wasn't accepted. */
  onFailure?: ((error?: unknown) => void) | undefined;
  onSettled?: (() => void) | undefined;
}

/** A write that switches something about a Bot. Its status stays with that Bot when the hook moves on to another. */
export function useAgentFlip<Pending extends string, Result>(options: AgentWriteOptions<Pending, Result>) {
  const { agentId, pending, flip, settled, captureTag } = options;
  const [statuses, setStatuses] = useState<ReadonlyMap<string, Pending | 'idle' | 'failed'>>(new Map());
  // A second press may come before the status has been drawn.
  const [running] = useState(() => new Set<string>());
  const latest = useRef(options);
  useLayoutEffect(() => {
    latest.current = options;
  });
  const setStatus = (status: Pending | 'idle' | 'failed') =>
    setStatuses((all) => new Map(all).set(agentId, status));

  async function run(): Promise<void> {
    if (running.has(agentId)) return;
    running.add(agentId);
    setStatus(pending);
    const { isDone, error } = await flip(agentId).then(
      (result) => ({ isDone: settled(result), error: undefined }),
      (failure: unknown) => {
        captureError(failure, { area: captureTag });
        return { isDone: false, error: failure };
      },
    );
    running.delete(agentId);
    setStatus(isDone ? 'idle' : 'failed');
    if (latest.current.agentId !== agentId) return;
    if (isDone) latest.current.onSettled?.();
    else latest.current.onFailure?.(error);
  }

  return { status: statuses.get(agentId) ?? 'idle', run };
}

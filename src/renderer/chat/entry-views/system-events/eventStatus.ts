import { useCallback, useMemo } from 'react';
import { MINUTE_MS } from '../../../../foundation/timing/durations.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { useNowMs } from '../../../platform/timing/useNowMs.ts';
import type { SystemEvent } from './systemEventText.ts';

export type EventStatus = 'running' | 'interrupted' | 'succeeded' | 'failed' | 'stopped';

export interface EventStatusFacts {
  /** Null while nobody knows. */
  isAgentRunning: boolean | null;
  nowMs: number;
}

/** Null for an event that tells of something finished, as most do. */
export function eventStatusOf(
  { status, atMs }: SystemEvent,
  { isAgentRunning, nowMs }: EventStatusFacts,
): EventStatus | null {
  switch (status) {
    case 'succeeded':
    case 'failed':
    case 'stopped':
      return status;
    case 'running': {
      // The event can be here before the news that the Bot has begun.
      const isFresh = typeof atMs === 'number' && nowMs - atMs < MINUTE_MS;
      return isAgentRunning === false && !isFresh ? 'interrupted' : 'running';
    }
    default:
      return null;
  }
}

export function useEventStatus(event: SystemEvent, agentId: string): EventStatus | null {
  const nowMs = useNowMs();
  const isAgentRunning = useStoreSelector(
    useClient().roster.snapshots,
    useCallback(({ agentsById }) => agentsById.get(agentId)?.isRunning ?? null, [agentId]),
  );
  return useMemo(() => eventStatusOf(event, { isAgentRunning, nowMs }), [event, isAgentRunning, nowMs]);
}

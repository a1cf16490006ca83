import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { useClient } from '../useClient.tsx';
import type { AgentRow } from './agentRow.ts';

/** Undefined for a Bot that the roster doesn't list. */
export const useAgentRow = (agentId: string): AgentRow | undefined =>
  useStoreSelector(useClient().roster.snapshots, ({ agentsById }) => agentsById.get(agentId), Object.is);

import { useEffect } from 'react';
import type { CellView } from '../../../foundation/resources/cell.ts';
import type { ReadState } from '../../../foundation/resources/readState.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { useClient } from '../useClient.tsx';
import type { TeamBotAutomationsEntry, TeamRoutines } from './teamBotAutomations.ts';

const none: ReadState<TeamRoutines> = { status: 'empty' };
const nothingRead: CellView<ReadState<TeamRoutines>> = { get: () => none, subscribe: () => () => {} };

/**
 * A team Bot's routines and who may make them, looked up afresh by each view that appears. Without a Bot, nothing is
 * read.
 */
export function useTeamBotAutomations(agentId: string | null): {
  entry: TeamBotAutomationsEntry | null;
  state: ReadState<TeamRoutines>;
} {
  const { teamBotAutomations } = useClient();
  const slot = useStore(teamBotAutomations.accountSlot);
  const entry = agentId === null ? null : teamBotAutomations.entryFor(agentId, slot);
  useEffect(() => entry?.revalidate(), [entry]);
  return { entry, state: useStore(entry?.snapshots ?? nothingRead) };
}

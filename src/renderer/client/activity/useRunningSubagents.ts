import type { CellView } from '../../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { useClient } from '../useClient.tsx';

const none: ReadState<never> = { status: 'empty' };
const nothingRead: CellView<ReadState<never>> = { get: () => none, subscribe: () => () => {} };

/** The ids of a Bot's subagents. Without a Bot, nothing is read. */
export function useRunningSubagents(agentId: string | null): readonly string[] {
  const { subagents } = useClient();
  return useStoreSelector(
    agentId === null ? nothingRead : subagents.snapshotsFor(agentId),
    (state) => shownValue(state)?.map(({ subagentId }) => subagentId) ?? [],
  );
}

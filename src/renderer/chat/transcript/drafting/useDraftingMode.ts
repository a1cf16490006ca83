import { useClient } from '../../../client/useClient.tsx';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';

export type DraftingMode = 'needs-approval' | 'disable-drafts';

/** Null for groups and other people's Bots, which have none. */
export function useDraftingMode(agentId: string | null | undefined): DraftingMode | null {
  const { roster, drafting } = useClient();
  const listed = useStoreSelector(roster.snapshots, ({ agentsById }) => {
    const row = agentsById.get(agentId ?? '');
    return row && !row.isGroup && row.viewerIsOwner !== false ? row.draftingDisabled === true : null;
  });
  const written = useStoreSelector(drafting.writes, (writes) => writes.get(agentId ?? '')?.isDisabled);
  if (listed === null) return null;
  return (written ?? listed) ? 'disable-drafts' : 'needs-approval';
}

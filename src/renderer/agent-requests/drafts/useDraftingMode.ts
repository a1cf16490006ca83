import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';

export type DraftingMode = 'needs-approval' | 'disable-drafts';

/** Null for groups and other people's Bots, which have none. */
export function useDraftingMode(agentId: string | null | undefined): DraftingMode | null {
  return useStoreSelector(useClient().roster.snapshots, ({ agentsById }) => {
    const row = agentsById.get(agentId ?? '');
    if (!row || row.isGroup || row.viewerIsOwner === false) return null;
    return row.draftingDisabled ? 'disable-drafts' : 'needs-approval';
  });
}

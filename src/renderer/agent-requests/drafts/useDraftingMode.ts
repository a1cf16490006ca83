import { isServerHosted } from '../../client/roster/agentRow.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';

export type DraftingMode = 'needs-approval' | 'disable-drafts';

/** Null for groups and other people's Bots, which have none, and until a Bot's server has said it. */
export function useDraftingMode(agentId: string | null | undefined): DraftingMode | null {
  return useStoreSelector(useClient().roster.snapshots, ({ agentsById }) => {
    const row = agentsById.get(agentId ?? '');
    if (!row || row.isGroup || row.viewerIsOwner === false) return null;
    if (row.draftingDisabled === undefined && isServerHosted(row)) return null;
    return row.draftingDisabled ? 'disable-drafts' : 'needs-approval';
  });
}

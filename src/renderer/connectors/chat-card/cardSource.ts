import { useMemo } from 'react';
import type { McpListingState, McpServerSummary } from '../../../contracts/host/connectors.ts';
import { parentOfSession, type SessionId } from '../../../foundation/model/bots/sessionIds.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import { botServersKey } from '../../client/integrations/mcp/mcpStore.ts';
import { useAgentRow } from '../../client/roster/useAgentRow.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';

/** Whose connectors a card is about. A team's Bot has some of its own, which each user signs in to for it. */
export type CardSource = { kind: 'own' } | { kind: 'orvo-bot-team'; agentId: string; sessionId?: SessionId };

const OWN: CardSource = { kind: 'own' };
const nothing: CellView<ReadState<never>> = createCell<ReadState<never>>({ status: 'empty' });

export function useCardSource(agentId: string, chatSessionId = ''): CardSource {
  const sessionId = parentOfSession(chatSessionId);
  const isTeamBot = useAgentRow(agentId)?.visibility === 'team';
  return useMemo(
    () => (isTeamBot ? { kind: 'orvo-bot-team', agentId, ...(sessionId && { sessionId }) } : OWN),
    [isTeamBot, agentId, sessionId],
  );
}

/** Undefined until they have been read; null when they can't be. */
export function useCardServers(source: CardSource): readonly McpServerSummary[] | null | undefined {
  const { mcp } = useClient();
  const own = useStoreSelector(mcp.serverSnapshots, rowsOf);
  const botServers =
    source.kind === 'own'
      ? nothing
      : mcp.orvoBotAgentServersSnapshotsFor(botServersKey(source.agentId, source.sessionId));
  const ofBot = useStoreSelector(botServers, rowsOf);
  return useMemo(() => {
    if (own === undefined || ofBot === undefined) return undefined;
    // The Bot's own connectors may be all that is asked for.
    if (own === null && !ofBot?.length) return null;
    const known = new Set(ofBot?.map(({ id }) => id));
    return [...(ofBot ?? []), ...(own ?? []).filter(({ id }) => !known.has(id))];
  }, [own, ofBot]);
}

function rowsOf(state: ReadState<McpListingState>): readonly McpServerSummary[] | null | undefined {
  const known = shownValue(state)?.servers;
  if (known || state.status === 'loading') return known;
  return state.status === 'empty' ? NO_ROWS : null;
}

const NO_ROWS: readonly McpServerSummary[] = [];

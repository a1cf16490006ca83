import { useMemo } from 'react';
import type { McpServerSummary } from '../../../contracts/host/connectors.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import { botServersKey } from '../../client/integrations/mcp/mcpStore.ts';
import { useAgentRow } from '../../client/roster/useAgentRow.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';

/** Whose connectors a card is about. A team's Bot has some of its own, which each user signs in to for it. */
export type CardSource = { kind: 'own' } | { kind: 'orvo-bot-team'; agentId: string; sessionId?: string };

const OWN: CardSource = { kind: 'own' };
const nothing: CellView<ReadState<never>> = createCell<ReadState<never>>({ status: 'empty' });

export function useCardSource(agentId: string, sessionId: string | undefined): CardSource {
  const isTeamBot = useAgentRow(agentId)?.visibility === 'team';
  return useMemo(
    () => (isTeamBot ? { kind: 'orvo-bot-team', agentId, ...(sessionId && { sessionId }) } : OWN),
    [isTeamBot, agentId, sessionId],
  );
}

/** Undefined until they have been read. */
export function useCardServers(source: CardSource): readonly McpServerSummary[] | undefined {
  const { mcp } = useClient();
  const own = useStoreSelector(mcp.serverSnapshots, shownValue);
  const botServers =
    source.kind === 'own'
      ? nothing
      : mcp.orvoBotAgentServersSnapshotsFor(botServersKey(source.agentId, source.sessionId));
  const ofBot = useStoreSelector(botServers, (state) =>
    state.status === 'loading' && !state.previous ? undefined : (shownValue(state)?.servers ?? NO_ROWS),
  );
  return useMemo(() => {
    if (!own || !ofBot) return undefined;
    const known = new Set(ofBot.map(({ id }) => id));
    return [...ofBot, ...own.servers.filter(({ id }) => !known.has(id))];
  }, [own, ofBot]);
}

const NO_ROWS: readonly McpServerSummary[] = [];

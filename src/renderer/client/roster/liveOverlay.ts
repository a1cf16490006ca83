import type { ServerAgentState } from '../../../contracts/coordinator/pageEvents.ts';
import type { AgentLiveState, AgentSidebarState } from '../../../contracts/coordinator/serverAgentState.ts';
import { IDLE } from '../../../contracts/coordinator/withdrawnLiveState.ts';
import type { LastEntry } from '../../../foundation/model/previews/entryPreview.ts';
import { type AgentRow, changeRow, fieldsOf, isServerHosted, LIVE_DETAILS } from './agentRow.ts';

/** What the backend's watch has told of a Bot that runs on the server. */
export interface ActivityOverlay {
  live: AgentLiveState | null;
  client: AgentSidebarState | null;
  /** Outlives the live state that brought it. */
  lastTurnSettlement: AgentLiveState['lastTurnSettlement'];
}

/** An event may bring only one of its halves. */
export const nextActivityOverlay = (
  before: ActivityOverlay | undefined,
  { live, client }: ServerAgentState,
): ActivityOverlay => ({
  live: live === undefined ? (before?.live ?? null) : live,
  client: client ?? before?.client ?? null,
  lastTurnSettlement: live?.lastTurnSettlement ?? before?.lastTurnSettlement,
});

/**
 * The box also lists a Bot that runs on the server, as it was when the box last heard of it, perhaps at work. So
 * without news from the backend, the Bot counts as idle. A saved row has kept only what may still hold.
 */
export function applyTemporalLiveState(
  row: AgentRow,
  { activity: overlay, isSaved }: { activity: ActivityOverlay | undefined; isSaved: boolean },
): AgentRow {
  if (!isServerHosted(row) || (!overlay && isSaved)) return row;
  if (!overlay) return withLiveState(row, IDLE);
  const { live, client, lastTurnSettlement } = overlay;
  const running = withLiveState(changeRow(row, { lastTurnSettlement }), live ?? IDLE);
  return client ? withClientState(running, client) : running;
}

const withLiveState = (row: AgentRow, live: AgentLiveState) =>
  changeRow(row, { ...live, boxHandoff: live.boxHandoff ?? null }, LIVE_DETAILS);

function withClientState(row: AgentRow, client: AgentSidebarState): AgentRow {
  const { lastMessagePreview: preview, lastMessagePreviewSource } = client;
  return changeRow(
    row,
    {
      ...fieldsOf(client, ['hasUnread', 'unreadCount', 'unreadThreadCount', 'notifyOnUpdatesEnabled']),
      ...fieldsOf(client, ['lastViewedAt', 'lastActivityAt', 'newestEntryId', 'lastMessageId']),
      updatedAt: Math.max(row.updatedAt, client.lastActivityAt ?? 0),
      ...(preview !== undefined && { lastEntry: lastEntryOf(preview, client), lastMessagePreviewSource }),
    },
    preview === undefined ? [] : ['lastMessagePreviewSource'],
  );
}

function lastEntryOf(
  text: string,
  { lastMessagePreviewSource: source }: AgentSidebarState,
): LastEntry | null {
  if (source?.kind === 'sent_attachments')
    return { kind: 'attachment', count: source.count, kinds: source.kinds };
  if (source?.kind === 'sent_link') return { kind: 'link', url: source.url };
  return text === '' ? null : { kind: 'text', text };
}

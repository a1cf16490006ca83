import type { OrvoBotAgentClientState } from '../../proto/duzaziru/v1/agent_state_pb.js';
import type { AgentSidebarState } from '../../contracts/coordinator/serverAgentState.ts';
import { previewSourceOf } from './entryPreview.ts';

export function mapAgentSidebarState(client: OrvoBotAgentClientState): AgentSidebarState {
  const { unreadCount, lastViewedAtMs, lastActivityAtMs, removedFromSidebar, updatedAtMs } = client;
  const { lastEntryId, lastMessageId, lastMessageTaskId, lastMessagePreview } = client;
  const source = previewSourceOf(client);
  return {
    hasUnread: unreadCount > 0,
    unreadCount,
    unreadThreadCount: client.unreadThreadCount,
    ...(lastViewedAtMs !== undefined && { lastViewedAt: Number(lastViewedAtMs) }),
    ...(lastActivityAtMs !== undefined && { lastActivityAt: Number(lastActivityAtMs) }),
    ...(lastEntryId && { newestEntryId: lastEntryId }),
    ...(lastMessageId && { lastMessageId }),
    ...(lastMessageTaskId && { lastMessageTaskId }),
    ...(lastMessagePreview && { lastMessagePreview }),
    ...(source && { lastMessagePreviewSource: source }),
    notificationsEnabled: client.notificationsEnabled,
    notifyOnUpdatesEnabled: client.notifyOnUpdatesEnabled,
    isHiddenFromSidebar: client.hiddenFromSidebar,
    ...(removedFromSidebar !== undefined && { isRemovedFromSidebar: removedFromSidebar }),
    ...(updatedAtMs > 0n && { stateUpdatedAt: Number(updatedAtMs) }),
  };
}

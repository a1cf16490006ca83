import type { EntryPreview } from '../../foundation/model/previews/entryPreview.ts';

/** What a Bot is doing, as far as it tells. */
export interface AgentActivity {
  kind: string;
  tool?: string;
  detail?: string;
  target?: string;
  callId?: string;
}

/** How a turn ended. The sender of its prompt knows the turn by the prompt's nonce. */
export interface TurnSettlement {
  turnId: string;
  outcome: string;
  settledAtMs: number;
  clientNonce: string;
}

export interface AwaitingUserResponse {
  tabId: string;
  reason: string;
  since: number;
}

/** What a Bot does in one of its sessions. */
export interface SessionLiveState {
  /** Whether the Bot works, even if only through its subagents. */
  isRunning: boolean;
  isRunningTurn: boolean;
  isComposingMessage: boolean;
  isRetrying: boolean;
  currentActivity?: AgentActivity;
  activeGroupMemberId?: string;
  /** The Bot hands its computer over to the user. */
  boxHandoff?: { requestId: string; instruction: string };
  awaitingUserResponse: AwaitingUserResponse | null;
  lastTurnSettlement?: TurnSettlement;
  /** While the Bot works, the last turn that ended before: the work may be in another chat of the session. */
  endedTurn?: Pick<TurnSettlement, 'turnId' | 'clientNonce'>;
}

/** What a Bot does in all of its sessions together. */
export interface AgentLiveState extends SessionLiveState {
  runningSessionIds?: string[];
  /** Keys of chats, as the pages form them: the service names a session, and perhaps a task in it. */
  awaitingSessionIds?: string[];
  workingTaskSessionIds?: string[];
  groupTurns?: GroupTurn[];
}

export interface GroupTurn {
  roomId: string;
  isRunningTurn: boolean;
  isComposingMessage: boolean;
  currentActivity?: AgentActivity;
}

/** How a Bot stands in this user's sidebar. */
export interface AgentSidebarState {
  hasUnread: boolean;
  unreadCount: number;
  unreadThreadCount: number;
  lastViewedAt?: number;
  lastActivityAt?: number;
  newestEntryId?: string;
  lastMessageId?: string;
  lastMessageTaskId?: string;
  lastMessagePreview?: string;
  /** Present only when the preview says just this. */
  lastMessagePreviewSource?: EntryPreview;
  notificationsEnabled: boolean;
  notifyOnUpdatesEnabled: boolean;
  isHiddenFromSidebar: boolean;
  isRemovedFromSidebar?: boolean;
  stateUpdatedAt?: number;
}

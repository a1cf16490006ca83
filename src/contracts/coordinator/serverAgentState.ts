/** What a Bot is doing, as far as it tells. */
export interface AgentActivity {
  kind: string;
  tool?: string;
  detail?: string;
  target?: string;
  callId?: string;
}

/** How a turn ended. By the nonce of its prompt, whoever sent that knows the turn. */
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
  /** Also while only its subagents work. */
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
}

/** What a Bot does in all of its sessions together. */
export interface AgentLiveState extends SessionLiveState {
  runningSessionIds?: string[];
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

/** What the last entry was, so that whoever shows it words the line. */
export type EntryPreview =
  | { kind: 'message_text'; text: string; copy?: Record<string, unknown> }
  | { kind: 'sent_agent_message'; recipient: string; text: string }
  | { kind: 'received_agent_message'; sender: string; text: string }
  | { kind: 'sent_attachments'; count: number; kinds: { kind: AttachmentKind; count: number }[] }
  | { kind: 'sent_link'; url: string }
  | { kind: 'widget_prompt'; prompt: string }
  | { kind: 'widget_answered'; prompt: string; answer: string }
  | { kind: 'widget_options'; prompt: string; options: string[] };

export const ATTACHMENT_KINDS = [
  'image',
  'video',
  'audio',
  'pdf',
  'markdown',
  'table',
  'json',
  'text',
  'document',
  'archive',
  'file',
] as const;
export type AttachmentKind = (typeof ATTACHMENT_KINDS)[number];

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

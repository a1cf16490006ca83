import type { BotTeamFacts, BotSuggestion } from '../../../contracts/host/serverRoster.ts';

/** How the last turn of a Bot ended. */
export interface TurnSettlement {
  turnId: string;
  outcome: string;
  settledAtMs: number;
  clientNonce: string;
}

/** The newest thing in a conversation, for its row in the sidebar. */
export type LastEntry =
  | { kind: 'text'; text: string; sessionPreview?: string }
  | { kind: 'attachment'; count: number; kinds?: readonly { kind: string; count: number }[] }
  | { kind: 'link'; url: string };

/** What a Bot does at the moment. */
export interface AgentLiveState {
  isRunning: boolean;
  isRunningTurn: boolean;
  isComposingMessage: boolean;
  isRetrying?: boolean;
  currentActivity?: unknown;
  runningSessionIds?: readonly string[];
  awaitingSessionIds?: readonly string[];
  workingTaskSessionIds?: readonly string[];
  activeGroupMemberId?: string;
  groupTurns?: unknown;
  awaitingUserResponse: unknown;
  boxHandoff?: unknown;
  lastTurnSettlement?: TurnSettlement;
}

/** One Bot as the pages show it. What no source says of it is left out. */
export interface AgentRow extends AgentLiveState, BotTeamFacts {
  id: string;
  name: string;
  description: string;
  title: string;
  purpose?: string;
  avatarShape?: string;
  avatarColor?: string;
  avatarVersion?: string | null;
  avatarPhoto?: string | null;
  avatarDataUrl: string | null;
  createdAt: number;
  updatedAt: number;
  path: string;
  isActive: boolean;

  lastEntry: LastEntry | null;
  lastMessageId: string | null;
  newestEntryId?: string | null;
  hasUnread: boolean;
  unreadCount?: number;
  unreadThreadCount?: number;
  lastViewedAt?: number;
  lastActivityAt?: number;
  localActivityAt?: number;

  notificationsEnabled?: boolean;
  notifyOnUpdatesEnabled?: boolean;
  isHiddenFromSidebar?: boolean;
  isRemovedFromSidebar?: boolean;
  voiceId?: string | null;
  voiceSpeed?: number;
  voiceLanguage?: string;
  /** `dev`: made by the developers' own tools. */
  origin?: 'user' | 'dev';
  /** Absent for Bots in the user's box. */
  harness?: string;
  isGroup: boolean;
  isMessagingGroupBot?: boolean;
  memberIds: readonly string[];
  namedBy?: string;
  teamRank?: number;
  addedUserCount?: number;
  teamsConnected?: boolean;
  suggestions?: readonly BotSuggestion[];
  /** Of the roster that the row came with. */
  snapshotEpoch?: string;
}

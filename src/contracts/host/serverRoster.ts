import type { BotVisibility } from '../../foundation/model/bots/botSharing.ts';

export interface BotSuggestion {
  id: string;
  icon: string;
  title: string;
  detail: string;
  prompt: string;
}

export interface BotProfile {
  name: string;
  description: string;
  title: string;
  avatarShape: string;
  avatarColor: string;
  avatarVersion: string | null;
  /** The key of a roster photo. */
  avatarPhoto: string | null;
}

export interface BotPerson {
  displayName: string;
  avatarPhoto: string | null;
  isViewer: boolean;
  /** Id of the person. Without it, they can't be removed. */
  userId?: number;
}

/** How Slack stands with a Bot, as far as the roster knows. */
export const ROSTER_SLACK_STATUSES = [
  'none',
  'pending',
  'request_unsent',
  'declined',
  'needs_update',
  'connected',
  'reconnect',
  'removed',
] as const;
export type RosterSlackStatus = (typeof ROSTER_SLACK_STATUSES)[number];

/** What a team says about a Bot. */
export interface BotTeamFacts {
  serverId?: string;
  visibility?: BotVisibility;
  teamId?: number;
  published?: boolean;
  isAccessGrantsOnly?: boolean;
  isAccessOwnerOnly?: boolean;
  sharedWithOthers?: boolean;
  isTeamDefault?: boolean;
  viewerIsOwner?: boolean;
  viewerCanManage?: boolean;
  viewerSessionId?: string;
  viewerAccess?: 'direct' | 'group' | 'team';
  viewerAllowedActions?: ('share_in_place' | 'manage_credentials')[];
  automationPolicy?: {
    allowCollaboratorCreation: boolean;
    viewerAllowedActions: ('create' | 'change_policy')[];
  };
  ownerDisplayName?: string;
  publicDescription?: string;
  people?: BotPerson[];
  slackStatus?: RosterSlackStatus;
  slackWorkspaceName?: string;
  botAutoReview?: { approvalMode: 'default' | 'read-only' };
}

/** A Bot that runs on the server, as a row of the roster. What it does at the moment comes by other ways. */
export interface ServerAgent extends BotProfile, BotTeamFacts {
  id: string;
  avatarDataUrl: null;
  createdAt: number;
  updatedAt: number;
  path: '';
  isActive: false;
  isRunning: false;
  isRunningTurn: false;
  isComposingMessage: false;
  hasUnread: false;
  lastEntry: null;
  lastMessageId: null;
  awaitingUserResponse: null;
  origin: 'user';
  harness: 'temporal';
  isGroup: boolean;
  isMessagingGroupBot?: true;
  memberIds: string[];
  /** Null is the default voice, chosen on purpose. */
  voiceId?: string | null;
  voiceSpeed?: number;
  voiceLanguage?: string;
  draftingDisabled?: boolean;
  suggestions?: BotSuggestion[];
}

export type ServerRoster =
  | { status: 'disabled' }
  /** `boxAgentCount`: how many of the user's Bots live in their box instead. */
  | { status: 'ready'; agents: ServerAgent[]; boxAgentCount: number; isTemporalCreationEnabled?: true };

/** A Bot of the user's teams, whether or not it is in the roster. */
export interface TeamAgent extends BotProfile, BotTeamFacts {
  agentId: string;
  createdAtMs: number;
  updatedAtMs: number;
  harness: string;
  /** Members of a group chat. */
  memberAgentIds?: string[];
  teamsConnected?: boolean;
  /** The place in the team's own order. */
  teamRank?: number;
  addedUserCount?: number;
}

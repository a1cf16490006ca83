import type { TurnOutcome } from '../../contracts/host/backendWire.ts';
import type { AgentActivity } from '../../contracts/coordinator/serverAgentState.ts';
import type { KindCount } from '../../foundation/model/previews/attachmentTexts.ts';

export interface Settlement {
  turnId: string;
  outcome: TurnOutcome;
  settledAtMs: number;
  /** Nonce of the prompt that began the turn. */
  clientNonce: string;
}

/** What a Bot waits for the user to do. */
export interface AwaitedAction {
  entryId: string;
  reason: string;
  sinceMs: number;
  /** The thread that asks, if one does. */
  taskId?: string;
  /** The Bot has left its computer to the user. */
  handoff?: { requestId: string; instruction: string; sessionId: string };
}

export interface Picture {
  dataUrl: string;
  version: string;
  /** Where everyone who sees the Bot finds the picture. */
  url?: string;
}

export interface Voice {
  voiceId?: string;
  voiceSpeed?: number;
  voiceLanguage?: string;
}

export interface Person {
  userId: number;
  displayName: string;
  isViewer?: boolean;
}

/** How a user gets to somebody else's Bot. */
export interface Reach {
  through: 'direct' | 'group' | 'team';
  canManage: boolean;
}

/** A Bot, or a group chat of several. */
export interface Bot {
  id: string;
  name: string;
  /** Null for the name that it was made with. */
  namedBy: 'user' | 'app' | null;
  description: string;
  title: string;
  avatarShape: string;
  avatarColor: string;
  picture: Picture | null;
  voice: Voice;
  /** Only a group chat has them. */
  memberIds: string[] | null;
  /** People in a group chat, beside its owner. */
  people: readonly Person[];
  /** Set only for a stand-in: the owner and id of the Bot behind it, and the user's own session with that Bot. */
  owner?: Person & Reach & { botId: string; sessionId: string };
  /** Null for a Bot that is its owner's alone. */
  team: { id: number; publishedAtMs: number | null; isGrantsOnly?: boolean } | null;
  /** Whether the Bot's access list has entries. */
  hasGrants?: boolean;
  /** Whether it asks before anything that changes something. */
  isReadOnly?: boolean;
  allowsCollaboratorRoutines?: boolean;
  /** Only the Bot of a phone's group chat has it. */
  messagingGroup?: 'joined' | 'left';
  origin: string;
  purpose: string | null;
  creationNonce: string | null;
  /** Box Bots speak through the gateway; server Bots through the backend. */
  runsOn: 'box' | 'server';
  createdAtMs: number;
  updatedAtMs: number;
  isRunning: boolean;
  isComposing: boolean;
  /** Its last try has failed, and it begins anew by itself. */
  isRetrying: boolean;
  /** The threads in which it is at work. */
  workingTaskIds: string[];
  activity: AgentActivity | null;
  speakingMemberId: string | null;
  awaited: AwaitedAction | null;
  lastSettlement: Settlement | null;
  unreadCount: number;
  unreadThreadCount: number;
  lastViewedAtMs: number;
  lastActivityAtMs: number;
  newestEntryId: string | null;
  lastMessageId: string | null;
  /** The thread that the last message lies in. */
  lastMessageTaskId?: string | null;
  lastMessagePreview: string;
  lastMessageFiles?: readonly KindCount[] | undefined;
  notifiesOnUpdates: boolean;
  isHidden: boolean;
  isDraftingDisabled: boolean;
}

export type BotIdentity = Pick<
  Bot,
  'id' | 'name' | 'description' | 'avatarShape' | 'avatarColor' | 'runsOn'
> &
  Partial<Bot>;

export const mayManageBot = ({ owner }: Bot): boolean => !owner || owner.canManage;

export const mayCreateRoutines = (bot: Bot): boolean =>
  mayManageBot(bot) || bot.allowsCollaboratorRoutines === true;

export const authorOf = ({ id, name }: Bot) => ({ kind: 'agent', id, name });
export type Author = ReturnType<typeof authorOf>;

/** The first paragraph. */
export const previewOf = (text: string, author?: Author) =>
  (author ? `${author.name}: ${text.trim()}` : text)
    .trim()
    .replace(/\n\s*\n.*/s, '')
    .replace(/\s+/g, ' ')
    .slice(0, 140);

/** The Bot's state between turns. */
export const atRest = {
  isRunning: false,
  isComposing: false,
  isRetrying: false,
  workingTaskIds: [],
  activity: null,
  speakingMemberId: null,
  awaited: null,
} satisfies Partial<Bot>;

export const freshState = {
  ...atRest,
  namedBy: null,
  title: '',
  picture: null,
  voice: {},
  memberIds: null,
  people: [],
  team: null,
  origin: 'user',
  purpose: null,
  creationNonce: null,
  isDraftingDisabled: false,
  lastSettlement: null,
  unreadCount: 0,
  unreadThreadCount: 0,
  newestEntryId: null,
  lastMessageId: null,
  lastMessagePreview: '',
  notifiesOnUpdates: true,
  isHidden: false,
} satisfies Partial<Bot>;

export function newBot(identity: BotIdentity, nowMs: number): Bot {
  return {
    ...freshState,
    ...identity,
    createdAtMs: nowMs,
    updatedAtMs: nowMs,
    lastViewedAtMs: nowMs,
    lastActivityAtMs: nowMs,
  };
}

/** False for a teammate's Bot, which is neither in the user's box nor in the list of their own Bots. */
export const isOwnBot = ({ owner }: Bot): boolean => owner === undefined;

import { TEMPLATE_IMPORT_ENTRIES } from '../../../foundation/deeplink/templateLinks.ts';
import { agentId, choice, flag, number, text } from '../../../foundation/validate/namedValidators.ts';
import { rpcArray, rpcObject, rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import { forPerson, inBackground, setting, withoutDemand } from '../methodDeclaration.ts';
import type { RosterRow } from '../pageEvents.ts';
import type { ReplySchema } from '../replySchema.ts';

export const agentReply: ReplySchema = {
  type: 'object',
  required: ['id'],
  properties: { id: { type: 'string' } },
};
export const creation = {
  reply: { type: 'object', required: ['agent'], properties: { agent: agentReply } },
  makesAgent: true,
} as const;

const ROSTER_TIMEOUT_MS = 20_000;

/** What is left out keeps its value. */
const profileChange = rpcObject({
  name: rpcOptional(text),
  description: rpcOptional(text),
  title: rpcOptional(text),
  avatarShape: rpcOptional(text),
  avatarColor: rpcOptional(text),
});

/** What the backend has taken already, so that the box doesn't pass it on again. */
const serverHolds = rpcObject({ fields: rpcArray(text), picture: flag, savedAtMs: rpcOptional(number) });

export interface DefaultMainAgent {
  /** Empty when there is none. */
  agentId: string;
  outcome: 'created' | 'present' | 'has_main_agent' | 'tombstoned' | 'pinned_full' | 'busy';
  teamId?: number;
}

/** How a Bot that was made from a template gets the rest of it. */
export interface TemplateSetupTerms {
  /** Whether the server sets the Bot up. Otherwise the pages send it a prompt. */
  isHandledByServer: boolean;
  isConversationalSetup: boolean;
  isTrustedSource: boolean;
}

export const rosterMethods = {
  /** The rows are checked one by one where they are read, so that a malformed one costs no other. */
  listAgents: forPerson<RosterRow[]>({ reply: { type: 'array' }, timeoutMs: ROSTER_TIMEOUT_MS }).noArgs,
  countAgents: forPerson<number>({ reply: { type: 'number' }, timeoutMs: ROSTER_TIMEOUT_MS }).noArgs,
  createAgent: forPerson<{ agent: RosterRow }>(creation).args({
    name: text,
    description: text,
    /** However often the creation is asked for, it makes one Bot. */
    clientNonce: text,
    origin: rpcOptional(text),
    purpose: rpcOptional(text),
    title: rpcOptional(text),
    avatarShape: rpcOptional(text),
    avatarColor: rpcOptional(text),
    harness: rpcOptional(text),
    isIntroductionSuppressed: rpcOptional(flag),
    isKickstartRequested: rpcOptional(flag),
    /** The Bot begins by helping its user to shape it. */
    isBotBuilderRequested: rpcOptional(flag),
    /** The same for a Bot that is to work with a team. */
    isTeammateBuilderRequested: rpcOptional(flag),
    /** The Bot belongs to this team from the start. */
    teamBotTeamId: rpcOptional(number),
  }),
  createAgentFromTemplate: forPerson<{ agent: RosterRow; setup?: TemplateSetupTerms }>({
    ...creation,
    servedBy: 'backend',
    boxStandsIn: true,
  }).args({
    shareId: text,
    /** Chosen by the caller, so that a repeat makes no second Bot. */
    agentId,
    name: text,
    avatarShape: rpcOptional(text),
    avatarColor: rpcOptional(text),
    expectedActiveVersion: number,
    isAutomatic: rpcOptional(flag),
    creatorContext: rpcOptional(text),
    onboardingConnectScreenShown: rpcOptional(flag),
    importEntry: rpcOptional(choice(...TEMPLATE_IMPORT_ENTRIES)),
  }),
  duplicateAgent: forPerson<{ agent: RosterRow }>({ ...creation, servedBy: 'box' }).args({
    id: agentId,
    clientNonce: rpcOptional(text),
  }),
  kickstartAgent: forPerson<null>({ servedBy: 'box' }).args({ id: agentId }),
  updateAgent: forPerson<RosterRow>({ ...setting, reply: agentReply, servedBy: 'box' }).args({
    id: agentId,
    profile: profileChange,
    serverHolds: rpcOptional(serverHolds),
  }),
  deleteAgents: forPerson<{ transcript: unknown[]; refusedAgentIds?: string[]; failedAgentIds?: string[] }>({
    reply: { type: 'object', properties: { transcript: { type: 'array' } } },
  }).args({ ids: rpcArray(agentId) }),
  setAgentUnread: forPerson<null>({ boxStandsIn: true }).args({ id: agentId, isUnread: flag }),
  setAgentHiddenFromSidebar: forPerson<{ stateUpdatedAt?: number } | null>({
    ...setting,
    boxStandsIn: true,
  }).args({
    id: agentId,
    isHidden: flag,
  }),
  setAgentNotifyOnUpdates: forPerson<null>({ ...setting, boxStandsIn: true }).args({
    id: agentId,
    isEnabled: flag,
  }),
  setAgentDraftingDisabled: forPerson<null>(setting).args({ id: agentId, isDisabled: flag }),
  getMainAgent: withoutDemand<{ agentId: string | null }>({
    servedBy: 'backend',
    withoutBackend: { answer: { agentId: null } },
  }).args({
    /** The main Bot has just changed, and the backend may otherwise still name the old one. */
    afterChange: rpcOptional(flag),
  }),
  setMainAgent: withoutDemand<{ agentId: string | null }>({
    servedBy: 'backend',
    withoutBackend: { refusal: 'The server does not support choosing a main bot' },
  }).args({ agentId }),
  ensureDefaultMainAgent: withoutDemand<DefaultMainAgent>({
    servedBy: 'backend',
    withoutBackend: { refusal: 'The server does not support adding Orvo Bot' },
  }).noArgs,
  readMainAgentContext: inBackground().anyRecord,
};

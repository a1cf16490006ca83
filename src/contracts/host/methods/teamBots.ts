import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import {
  agentId,
  choice,
  flag,
  nonBlankText,
  number,
  text,
} from '../../../foundation/validate/namedValidators.ts';
import { oneOf } from '../../../foundation/validate/payload.ts';
import { type Checked, rpcArray, rpcNullable, rpcObject } from '../../../foundation/validate/rpcValidator.ts';
import type { TeamLinkPreview } from '../botAccess.ts';
import type { BotAnalytics, ReviewItem, SharedMemories } from '../botReview.ts';
import type {
  AutomationListing,
  AutomationPolicy,
  AutomationWrite,
  TeamBotAutomation,
} from '../teamBotAutomations.ts';

type RoutineWrite = AutomationWrite<{ automation: TeamBotAutomation }>;

const automationId = nonBlankText;

const layer = choice('main', 'executors');
const preference = rpcNullable(
  rpcObject({ id: text, mode: flag, params: rpcArray(rpcObject({ id: text, value: text })) }),
);

/** The model that a Bot runs on: for its own turns, and for the work that it hands on. */
export interface AgentPreferences extends Record<Checked<typeof layer>, Checked<typeof preference>> {
  isEnabled: boolean;
  layers: Checked<typeof layer>[];
}

export const teamBotMethods = {
  // What a team Bot learned, and wants to keep
  getBotAnalytics: rpcMethod<BotAnalytics>().args({ agentId }),
  getBotSharedMemories: rpcMethod<SharedMemories>().args({ agentId }),
  listBotReviewItems: rpcMethod<ReviewItem[]>().args({
    agentId,
    statuses: rpcArray(oneOf('review item status', ['pending', 'approved', 'rejected'])),
    limit: number,
  }),
  resolveBotReviewItem: rpcMethod<ReviewItem | null>().args({
    agentId,
    itemId: nonBlankText,
    decision: oneOf('review decision', ['approve', 'reject']),
  }),
  summarizeBotReviewItems: rpcMethod<{ summary: string }>().args({
    agentId,
    itemIds: rpcArray(nonBlankText),
  }),
  setBotAutoReview: rpcMethod().args({
    agentId,
    autoReview: rpcObject({ approvalMode: oneOf('bot approval mode', ['default', 'read-only']) }),
  }),

  // Its routines
  listTeamBotAutomations: rpcMethod<AutomationListing>().args({ agentId }),
  setTeamBotAutomationEnabled: rpcMethod<RoutineWrite>().args({ agentId, automationId, isEnabled: flag }),
  setTeamBotAutomationForTeam: rpcMethod<RoutineWrite>().args({ agentId, automationId, forTeam: flag }),
  setTeamBotCollaboratorAutomationCreation: rpcMethod<AutomationWrite<{ policy: AutomationPolicy }>>().args({
    agentId,
    allow: flag,
  }),

  // The model it runs on
  getOrvoBotAgentPreference: rpcMethod<AgentPreferences>().args({ agentId }),
  getOrvoBotAgentPreferenceOptions: rpcMethod<{ modelIds: string[] }>().noArgs,
  setOrvoBotAgentPreference: rpcMethod<unknown>().args({
    agentId,
    layer,
    preference,
  }),

  // What a link to the team's Bots shows to others
  getOrvoBotTeamLinkPreview: rpcMethod<TeamLinkPreview>().noArgs,
  setOrvoBotTeamLinkPreview: rpcMethod<TeamLinkPreview>().args({ teamId: number, isEnabled: flag }),
};

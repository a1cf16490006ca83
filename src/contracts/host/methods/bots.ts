import { shareId } from '../../coordinator/methods/templates.ts';
import type { PublicBotTemplate } from '../botTemplates.ts';
import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import { agentId, flag, nonBlankText, number, text } from '../../../foundation/validate/namedValidators.ts';
import { oneOf } from '../../../foundation/validate/payload.ts';
import { rpcNullable, rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import type { ServerRoster, TeamAgent } from '../serverRoster.ts';
import type { Marketplace } from '../botContents.ts';

const teamId = rpcOptional(number);

type InPlaceShare = { kind: 'shared' } | { kind: 'failed'; reason: string };

export const botMethods = {
  /**
   * The user's own Bots that live on the server. Those in the box come from the coordinator. The host keeps its
   * answer for a while, and doesn't hear the backend's watch: a page that knows of a change says `isOutdated`.
   */
  readServerRoster: rpcMethod<ServerRoster>().args({ isOutdated: flag }),
  listOrvoBotTeamAgents: rpcMethod<TeamAgent[]>().noArgs,
  listOrvoBotAgentSessions: rpcMethod<unknown>().args({ agentId }),
  /** Changes only what is given. Refuses with "agent-manage/refused" when the user may not manage the Bot. */
  updateOrvoBotAgent: rpcMethod<{ updatedAtMs: number }>().args({
    serverId: nonBlankText,
    name: rpcOptional(text),
    description: rpcOptional(text),
    title: rpcOptional(text),
    avatarShape: rpcOptional(text),
    avatarColor: rpcOptional(text),
    avatarPngBase64: rpcOptional(rpcNullable(text)),
  }),
  setOrvoBotAgentVoice: rpcMethod().args({
    agentId,
    voiceId: rpcOptional(rpcNullable(text)),
    voiceSpeed: rpcOptional(number),
    voiceLanguage: rpcOptional(text),
  }),
  /** `stateUpdatedAt`: when the sidebar state with this choice was updated, as the backend's watch will report it. */
  setOrvoBotAgentSidebarHidden: rpcMethod<{ stateUpdatedAt: number | null }>().args({
    agentId,
    isHidden: flag,
  }),

  // From a user's Bot to a team's
  setOrvoBotAgentVisibility: rpcMethod<
    | { kind: 'updated'; published: boolean; isAccessGrantsOnly: boolean }
    | { kind: 'unsupported_harness' | 'no_team' | 'busy' | 'unknown' }
  >().args({ agentId, visibility: oneOf('Orvo Bot agent visibility', ['team']), teamId }),
  cloneOrvoBotAgentToTeam: rpcMethod<
    { kind: 'cloned'; agentId: string } | { kind: 'unsupported' | 'no_team' | 'unknown' }
  >().args({ agentId, offerEntryId: nonBlankText, teamId }),
  shareOrvoBotAgentInPlace: rpcMethod<
    InPlaceShare | { kind: 'unsupported' | 'ineligible' | 'unknown' }
  >().args({ agentId, teamId }),
  readOrvoBotAgentInPlaceShare: rpcMethod<{ kind: 'idle' | 'running' }>().args({ agentId }),
  awaitOrvoBotAgentInPlaceShare: rpcMethod<InPlaceShare>().args({ agentId }),
  publishOrvoBotAgent: rpcMethod<{
    kind: 'published' | 'already_published' | 'not_shared' | 'unsupported_harness' | 'unknown';
  }>().args({ agentId }),
  unpublishOrvoBotAgent: rpcMethod<{
    kind: 'unpublished' | 'not_published' | 'not_shared' | 'unsupported_harness' | 'unknown';
  }>().args({ agentId }),

  // Bots of others
  getPublicBotTemplate: rpcMethod<PublicBotTemplate>().args({ shareId }),
  listPublicBotMarketplace: rpcMethod<Marketplace>().noArgs,
};

import { Code } from '@connectrpc/connect';
import type { AccessEntry, AccessUpdate } from '../../../contracts/host/botAccess.ts';
import type { ArgsOf, ResultOf } from '../../../contracts/host/mainEdge.ts';
import { EdgeCallFailure } from '../../../foundation/edge/edgeCallFailure.ts';
import {
  AgentAccessMethods,
  OrvoBotAgentAccessPrincipalType,
  OrvoBotAgentLinkAccess as LinkAccess,
} from '../../../proto/duzaziru/v1/agent_access_pb.js';
import { AgentsMethods } from '../../../proto/duzaziru/v1/agents_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { isConnectError } from '../../accounts/backend/connectErrors.ts';
import { wireEntryOf } from './accessPrincipals.ts';
import { readAccessCandidates, readAccessState, slackSharingOf } from './accessState.ts';
import type { PhotoReference } from './agentFacts.ts';
import { type BotClientDeps, botClient, requireField } from './botClient.ts';
import { hasSharingHint, refusalOrThrow } from './sharingRefusal.ts';

type AccessSearch = ArgsOf<'getOrvoBotAgentAccess'>['search'];
type SlackChange = ArgsOf<'updateOrvoBotAgentSlackSharing'>['change'];

/** Who may use a Bot, and who may manage it. */
export interface AgentAccessClient {
  getAccess(agentId: string, search?: AccessSearch): Promise<ResultOf<'getOrvoBotAgentAccess'>>;
  /** The entries replace all existing ones. */
  updateAccess(
    agentId: string,
    update: { entries: AccessEntry[]; expectedStateToken: string },
  ): Promise<AccessUpdate>;
  removePerson(agentId: string, userId: number): Promise<void>;
  updateSlackSharing(
    agentId: string,
    change: SlackChange,
  ): Promise<ResultOf<'updateOrvoBotAgentSlackSharing'>>;
  getLinkAccess(agentId: string): Promise<ResultOf<'getOrvoBotAgentLinkAccess'>>;
  listManagers(agentId: string): Promise<number[]>;
  addManager(agentId: string, userId: number): Promise<void>;
  removeManager(agentId: string, userId: number): Promise<void>;
}

export const AccessService = serviceOf('duzaziru.v1.OrvoBotService', AgentAccessMethods, AgentsMethods);

const LINK_ACCESS = new Map<LinkAccess, ResultOf<'getOrvoBotAgentLinkAccess'>>([
  [LinkAccess.ALLOWED, 'allowed'],
  [LinkAccess.NO_ACCESS, 'no_access'],
  [LinkAccess.NOT_FOUND, 'not_found'],
]);

export function createAgentAccessClient(
  deps: BotClientDeps,
  { photoOf }: { photoOf: PhotoReference },
): AgentAccessClient {
  const { service, callOptions } = botClient(AccessService, deps);
  return {
    async getAccess(agentId, search) {
      const request = { agentId, listsCrossTierPrincipals: true, ...search };
      const reply = await service().getOrvoBotAgentAccess(request, callOptions).catch(throwForPage);
      return {
        ...readAccessState('GetOrvoBotAgentAccess', reply, photoOf),
        ...(search && { candidates: readAccessCandidates(reply, photoOf) }),
      };
    },
    async updateAccess(agentId, { entries, expectedStateToken }) {
      const update = {
        expectedStateToken,
        principals: entries.map(wireEntryOf),
        listsCrossTierPrincipals: true,
      };
      try {
        const reply = await service().updateOrvoBotAgentAccess({ agentId, update }, callOptions);
        return { kind: 'updated', access: readAccessState('UpdateOrvoBotAgentAccess', reply, photoOf) };
      } catch (error) {
        if (hasSharingHint(error, 'stale-token')) return { kind: 'changed' };
        if (hasSharingHint(error, 'unsettled')) return { kind: 'unsettled' };
        return refusalOrThrow(error);
      }
    },
    async removePerson(agentId, userId) {
      const principal = { type: OrvoBotAgentAccessPrincipalType.USER, id: String(userId) };
      await service().removeOrvoBotAgentAccessPrincipal({ agentId, principal }, callOptions);
    },
    async updateSlackSharing(agentId, change) {
      try {
        const request = { agentId, change: wireChangeOf(change) };
        const { slackSharing } = await service().updateOrvoBotAgentSlackSharing(request, callOptions);
        const stored = requireField('UpdateOrvoBotAgentSlackSharing', 'sharing', slackSharing);
        return { kind: 'updated', slackSharing: slackSharingOf(stored) };
      } catch (error) {
        return refusalOrThrow(error);
      }
    },
    async getLinkAccess(agentId) {
      const { access } = await service().getOrvoBotAgentLinkAccess({ agentId }, callOptions);
      return LINK_ACCESS.get(access) ?? 'unknown';
    },
    listManagers: async (agentId) =>
      (await service().listOrvoBotAgentManagers({ agentId }, callOptions)).managerUserIds,
    async addManager(agentId, userId) {
      await service().addOrvoBotAgentManager({ agentId, userId }, callOptions);
    },
    async removeManager(agentId, userId) {
      await service().removeOrvoBotAgentManager({ agentId, userId }, callOptions);
    },
  };
}

/** Where the backend keeps no access lists, pages share a Bot by publishing it. */
function throwForPage(error: unknown): never {
  if (!isConnectError(error, Code.Unimplemented)) throw error;
  throw new EdgeCallFailure({ code: 'source/capability-unavailable', detail: error.rawMessage });
}

function wireChangeOf(change: SlackChange) {
  if (change.kind === 'add-channel') return { case: 'addChannelId', value: change.channelId } as const;
  if (change.kind === 'remove-channel') return { case: 'removeChannelId', value: change.channelId } as const;
  return { case: 'setWorkspaceShared', value: change.kind === 'share-workspace' } as const;
}

import type { ResultOf } from '../../../contracts/host/mainEdge.ts';
import { parseAgentId } from '../../../foundation/model/bots/agentId.ts';
import {
  CloneOrvoBotAgentToTeamOutcome as Cloning,
  PublishOrvoBotAgentOutcome as Publishing,
  SetOrvoBotAgentVisibilityOutcome as Flipping,
  UnpublishOrvoBotAgentOutcome as Unpublishing,
} from '../../../proto/duzaziru/v1/agent_access_pb.js';
import { OrvoBotAgentVisibility } from '../../../proto/duzaziru/v1/agents_pb.js';
import { MeetingsMethods } from '../../../proto/duzaziru/v1/meetings_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { accessForTeam } from '../../accounts/account-data/dashboard.ts';
import { workingTeamIdOf } from '../../accounts/account-data/teams.ts';
import { classifyAccessRefusal } from '../../accounts/backend/connectErrors.ts';
import { AccessService } from './agentAccess.ts';
import { type BotClientDeps, botClient, readEnum, requireField } from './botClient.ts';

export interface TeamSharing {
  /** Without it, the Bot goes to the team that is selected. */
  teamId?: number | undefined;
  /** The owner's secrets that go with the Bot. Without it, none does. */
  personalSecretNames?: string[];
}

/** Brings a user's Bot to a team. */
export interface AgentPublishingClient {
  setVisibility(agentId: string, sharing?: TeamSharing): Promise<ResultOf<'setOrvoBotAgentVisibility'>>;
  cloneToTeam(
    agentId: string,
    options: TeamSharing & { offerEntryId: string },
  ): Promise<ResultOf<'cloneOrvoBotAgentToTeam'>>;
  publish(agentId: string): Promise<ResultOf<'publishOrvoBotAgent'>>;
  unpublish(agentId: string): Promise<ResultOf<'unpublishOrvoBotAgent'>>;
  /** Whether the Bot has notes of past meetings, which everybody who gets the Bot can read. */
  hasPastMeetings(agentId: string): Promise<boolean>;
}

const MeetingsService = serviceOf('duzaziru.v1.OrvoBotService', MeetingsMethods);

const FLIPPING = new Map([
  [Flipping.UPDATED, 'updated'],
  [Flipping.UNSUPPORTED_HARNESS, 'unsupported_harness'],
  [Flipping.NO_TEAM, 'no_team'],
  [Flipping.BUSY, 'busy'],
] as const);
const CLONING = new Map([
  [Cloning.CLONED, 'cloned'],
  [Cloning.UNSUPPORTED, 'unsupported'],
  [Cloning.NO_TEAM, 'no_team'],
] as const);
const PUBLISHING = new Map([
  [Publishing.PUBLISHED, 'published'],
  [Publishing.ALREADY_PUBLISHED, 'already_published'],
  [Publishing.NOT_SHARED, 'not_shared'],
  [Publishing.UNSUPPORTED_HARNESS, 'unsupported_harness'],
] as const);
const UNPUBLISHING = new Map([
  [Unpublishing.UNPUBLISHED, 'unpublished'],
  [Unpublishing.NOT_PUBLISHED, 'not_published'],
  [Unpublishing.NOT_SHARED, 'not_shared'],
  [Unpublishing.UNSUPPORTED_HARNESS, 'unsupported_harness'],
] as const);

const outcomeOf = <Kind>(procedure: string, wire: number, kinds: ReadonlyMap<number, Kind>) =>
  readEnum<Kind | 'unknown'>({ procedure, field: 'outcome' }, wire, kinds, { unknown: 'unknown' });

export function createAgentPublishingClient(deps: BotClientDeps): AgentPublishingClient {
  const { service, callOptions } = botClient(AccessService, deps);
  const meetings = botClient(MeetingsService, deps);
  return {
    hasPastMeetings: async (agentId) =>
      (await meetings.service().hasOrvoBotAgentPastMeetings({ agentId }, callOptions)).hasPastMeetings,
    async setVisibility(agentId, { teamId, personalSecretNames = [] } = {}) {
      // The request can't name a team: the Bot goes to the one in whose name the call is made.
      const access = accessForTeam(deps.access, teamId ?? (await workingTeamIdOf(deps.access)));
      const request = { agentId, visibility: OrvoBotAgentVisibility.TEAM, personalSecretNames };
      const reply = await botClient(AccessService, { ...deps, access })
        .service()
        .setOrvoBotAgentVisibility(request, callOptions);
      const kind = outcomeOf('SetOrvoBotAgentVisibility', reply.outcome, FLIPPING);
      if (kind !== 'updated') return { kind };
      const { publishedAt, accessGrantsOnly } = requireField(
        'SetOrvoBotAgentVisibility',
        'agent',
        reply.agent,
      );
      return { kind, published: publishedAt !== undefined, isAccessGrantsOnly: accessGrantsOnly === true };
    },
    async cloneToTeam(agentId, { offerEntryId, teamId, personalSecretNames = [] }) {
      const { outcome, agent } = await service()
        .cloneOrvoBotAgentToTeam({ agentId, offerEntryId, teamId, personalSecretNames }, callOptions)
        .catch((error: unknown) => {
          throw classifyAccessRefusal(error) ?? error;
        });
      const kind = outcomeOf('CloneOrvoBotAgentToTeam', outcome, CLONING);
      if (kind !== 'cloned') return { kind };
      return {
        kind,
        agentId: requireField('CloneOrvoBotAgentToTeam', 'agent', parseAgentId(agent?.agentId)),
      };
    },
    async publish(agentId) {
      const { outcome } = await service().publishOrvoBotAgent({ agentId }, callOptions);
      return { kind: outcomeOf('PublishOrvoBotAgent', outcome, PUBLISHING) };
    },
    async unpublish(agentId) {
      const { outcome } = await service().unpublishOrvoBotAgent({ agentId }, callOptions);
      return { kind: outcomeOf('UnpublishOrvoBotAgent', outcome, UNPUBLISHING) };
    },
  };
}

import type { DefaultMainAgent } from '../../../../contracts/coordinator/methods/roster.ts';
import { invariant } from '../../../../foundation/errors/invariant.ts';
import { isTeamId } from '../../../../foundation/model/accounts/teamId.ts';
import { parseAgentId } from '../../../../foundation/model/bots/agentId.ts';
import {
  EnsureOrvoBotDefaultMainAgentResponse_Outcome as Outcome,
  UserProfileMethods,
} from '../../../../proto/duzaziru/v1/user_profile_pb.js';
import { UserSettingsMethods } from '../../../../proto/duzaziru/v1/user_settings_pb.js';
import { serviceOf } from '../../../../proto/serviceOf.ts';
import type { ServerRequests } from '../../../hostArea.ts';
import { botClient } from '../../clients/botClient.ts';
import type { ServerRosters } from '../serverRosters.ts';
import { checkedRequests } from './checkedRequests.ts';

const MainAgentService = serviceOf('duzaziru.v1.OrvoBotService', UserProfileMethods, UserSettingsMethods);

const OUTCOMES = new Map<Outcome, DefaultMainAgent['outcome']>([
  [Outcome.CREATED, 'created'],
  [Outcome.PRESENT, 'present'],
  [Outcome.HAS_MAIN_AGENT, 'has_main_agent'],
  [Outcome.TOMBSTONED, 'tombstoned'],
  [Outcome.PINNED_FULL, 'pinned_full'],
  [Outcome.BUSY, 'busy'],
]);

/** The Bot that the user talks to first. */
export const mainAgentActions = (deps: {
  rosters: ServerRosters;
  userTeamScopeOn(): boolean;
}): ServerRequests =>
  checkedRequests({
    async getMainAgent({ afterChange = false }, { access }) {
      const { service, callOptions } = botClient(MainAgentService, { access });
      const request = { afterMainAgentChange: afterChange };
      const { settings } = await service().getOrvoBotUserRuntimeSettings(request, callOptions);
      return { agentId: parseAgentId(settings?.mainAgentId) };
    },
    async setMainAgent({ agentId }, { access }) {
      const { service, callOptions } = botClient(MainAgentService, { access });
      const { settings } = await service().setOrvoBotMainAgent({ agentId }, callOptions);
      return { agentId: parseAgentId(settings?.mainAgentId) };
    },
    async ensureDefaultMainAgent(_, { access }) {
      const { service, callOptions } = botClient(MainAgentService, { access });
      const reply = await deps.rosters.outdatedBy(service().ensureOrvoBotDefaultMainAgent({}, callOptions));
      const outcome = OUTCOMES.get(reply.outcome);
      invariant(outcome, 'Unrecognized default main agent outcome');
      const ensured = { agentId: parseAgentId(reply.agentId) ?? '', outcome };
      if (!deps.userTeamScopeOn()) return ensured;
      const teamId = await service()
        .getOrvoBotUserRuntimeSettings({ afterMainAgentChange: true }, callOptions)
        // The Bot exists even if its team can't be read.
        .then(
          ({ settings }) => settings?.mainAgentTeamId,
          () => undefined,
        );
      return { ...ensured, ...(isTeamId(teamId) && { teamId }) };
    },
  });

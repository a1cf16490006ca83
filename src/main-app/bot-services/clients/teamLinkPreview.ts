import type { TeamLinkPreview } from '../../../contracts/host/botAccess.ts';
import { workingTeamIdOf } from '../../accounts/account-data/teams.ts';
import { AccessService } from './agentAccess.ts';
import { type BotClientDeps, botClient, requireField } from './botClient.ts';

/** Whether a link to one of the team's Bots shows its name and face to people outside. */
export interface TeamLinkPreviewClient {
  get(): Promise<TeamLinkPreview>;
  set(teamId: number, enabled: boolean): Promise<TeamLinkPreview>;
}

export function createTeamLinkPreviewClient(deps: BotClientDeps): TeamLinkPreviewClient {
  const { access } = deps;
  const { service, callOptions } = botClient(AccessService, deps);
  return {
    async get() {
      const teamId = await workingTeamIdOf(access);
      if (teamId === undefined) return { kind: 'no_team' };
      const { setting } = await service().getOrvoBotTeamLinkPreview({ teamId }, callOptions);
      return {
        kind: 'team',
        teamId,
        isEnabled: requireField('GetOrvoBotTeamLinkPreview', 'setting', setting).enabled,
      };
    },
    async set(teamId, enabled) {
      const { setting } = await service().setOrvoBotTeamLinkPreview({ teamId, enabled }, callOptions);
      return {
        kind: 'team',
        teamId,
        isEnabled: requireField('SetOrvoBotTeamLinkPreview', 'setting', setting).enabled,
      };
    },
  };
}

import { Code } from '@connectrpc/connect';
import type {
  TailnetChoice,
  TailnetDiscovery,
  TeamTailnet,
  TeamTailnets,
} from '../../../contracts/host/tailnets.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import {
  AccountMethods,
  type ActiveTailnet,
  type DiscoverTeamTailnetSuffixResponse,
  type GetTeamTailnetResponse,
  type TeamTailnetTeamView,
} from '../../../proto/duzaziru/v1/account_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { isConnectError } from '../../accounts/backend/connectErrors.ts';
import { dashboardClient, shortTimeout } from '../../accounts/account-data/dashboard.ts';
import { type BotClientDeps, botClient } from '../../bot-services/clients/botClient.ts';

const TailnetService = serviceOf('duzaziru.v1.DashboardService', AccountMethods);

export async function readTeamTailnets(deps: BotClientDeps): Promise<TeamTailnets> {
  const { service, callOptions } = botClient(TailnetService, deps);
  try {
    const teamId = await deps.access.getTeamId();
    const reply = await service().getTeamTailnet({ allTeams: true, teamId }, callOptions);
    const teams = reply.teams.map((team) => ({
      ...viewOf(team),
      teamId: team.teamId,
      teamName: team.teamName,
    }));
    const choice = reply.active && choiceOf(reply.active);
    return {
      teams: teams.length > 0 ? teams : [{ ...viewOf(reply), ...(await askedTeamOf(deps, teamId)) }],
      ...(choice && { active: { choice, chosen: reply.active?.chosen === true } }),
    };
  } catch (error) {
    if (isConnectError(error, Code.Unimplemented, Code.PermissionDenied)) return { teams: [] };
    throw error;
  }
}

/** A backend that names no teams speaks of the one it was asked about, or else of the user's usual one. */
async function askedTeamOf({ access }: BotClientDeps, selected: number | undefined) {
  const teamId = selected ?? (await dashboardClient(access).getMe({}, shortTimeout)).teamId;
  return teamId ? { teamId } : {};
}

export async function chooseActiveTailnet(choice: TailnetChoice, deps: BotClientDeps): Promise<void> {
  const { service, callOptions } = botClient(TailnetService, deps);
  await service().setActiveTailnet(
    choice.kind === 'team'
      ? { choice: { case: 'teamId', value: choice.teamId }, magicDnsSuffix: choice.magicDnsSuffix }
      : { choice: { case: 'personal', value: true }, personalAccountKey: choice.accountKey },
    callOptions,
  );
}

export async function setTeamTailnets(
  { teamId, magicDnsSuffixes }: ArgsOf<'setTeamTailnets'>,
  deps: BotClientDeps,
): Promise<void> {
  const { service, callOptions } = botClient(TailnetService, deps);
  const [magicDnsSuffix = ''] = magicDnsSuffixes;
  const enabled = magicDnsSuffix !== '';
  await service().updateTeamTailnet(
    // The user who turns it on has been told what that means.
    { teamId, enabled, magicDnsSuffix, magicDnsSuffixes, consent: enabled },
    callOptions,
  );
}

export async function discoverTeamTailnet(teamId: number, deps: BotClientDeps): Promise<TailnetDiscovery> {
  const { service, callOptions } = botClient(TailnetService, deps);
  return toTailnetSuffixDiscovery(await service().discoverTeamTailnetSuffix({ teamId }, callOptions));
}

function toTailnetSuffixDiscovery(reply: DiscoverTeamTailnetSuffixResponse): TailnetDiscovery {
  const { magicDnsSuffix, tailnetName, failureReason, signInUrl } = reply;
  if (magicDnsSuffix) return { kind: 'found', magicDnsSuffix, ...(tailnetName && { tailnetName }) };
  if (failureReason) return { kind: 'failed', reason: failureReason };
  return signInUrl ? { kind: 'sign_in', signInUrl } : { kind: 'waiting' };
}

function choiceOf({
  choice,
  personalAccountKey: accountKey,
  magicDnsSuffix,
}: ActiveTailnet): TailnetChoice | null {
  if (choice.case === 'personal') return { kind: 'personal', ...(accountKey && { accountKey }) };
  if (choice.case === 'teamId')
    return { kind: 'team', teamId: choice.value, ...(magicDnsSuffix && { magicDnsSuffix }) };
  return null;
}

function viewOf(wire: GetTeamTailnetResponse | TeamTailnetTeamView): TeamTailnet {
  const { available, enabled, magicDnsSuffix, magicDnsSuffixes, memberDeviceCount } = wire;
  return {
    available,
    enabled,
    canManage: available && wire.canManage,
    ...(enabled && magicDnsSuffix && { magicDnsSuffix }),
    ...(enabled && magicDnsSuffixes.length > 0 && { magicDnsSuffixes: [...magicDnsSuffixes] }),
    ...(enabled && { tailnetNames: { ...wire.tailnetNames } }),
    ...(available && wire.multipleAvailable && { multipleAvailable: true }),
    ...(memberDeviceCount !== undefined && { memberDeviceCount }),
  };
}

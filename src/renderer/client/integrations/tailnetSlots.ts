import type { TailnetChoice } from '../../../contracts/host/tailnets.ts';
import {
  COMPANY_TAILNET_PREFIX,
  normalizeMagicDnsSuffix,
  PERSONAL_TAILNET,
  PERSONAL_TAILNET_PREFIX,
  parseTailnetScopeKey,
} from '../../platform/tailnetScopeKey.ts';

export interface TailnetTeam {
  teamId?: number;
  magicDnsSuffix?: string;
  magicDnsSuffixes?: readonly string[];
}

const suffixesOf = (team: TailnetTeam | undefined) => [
  team?.magicDnsSuffix ?? '',
  ...(team?.magicDnsSuffixes ?? []),
];

/** The connector's account slot that a choice names. */
export function tailnetSlotIdOf(
  active: { choice: TailnetChoice } | null,
  teams: readonly TailnetTeam[],
): string | null {
  if (!active) return null;
  const { choice } = active;
  if (choice.kind === 'personal') {
    const { accountKey } = choice;
    return accountKey && accountKey !== 'default' ? PERSONAL_TAILNET_PREFIX + accountKey : PERSONAL_TAILNET;
  }
  const team = teams.find(({ teamId }) => teamId === choice.teamId);
  const suffix = [choice.magicDnsSuffix ?? '', ...suffixesOf(team)]
    .map(normalizeMagicDnsSuffix)
    .find(Boolean);
  return suffix ? COMPANY_TAILNET_PREFIX + suffix : null;
}

/** Null too when several teams have the slot's suffix. */
export function tailnetChoiceOfSlot(slotId: string, teams: readonly TailnetTeam[]): TailnetChoice | null {
  const scope = parseTailnetScopeKey(slotId);
  if (scope?.kind !== 'company') return scope;
  const [choice = null, ...others] = teams.flatMap((team): TailnetChoice[] => {
    const { teamId } = team;
    const own = suffixesOf(team).find((suffix) => normalizeMagicDnsSuffix(suffix) === scope.magicDnsSuffix);
    return teamId === undefined || !own ? [] : [{ kind: 'team', teamId, magicDnsSuffix: own }];
  });
  return others.length === 0 ? choice : null;
}

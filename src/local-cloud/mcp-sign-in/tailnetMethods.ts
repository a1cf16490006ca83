import { AccountMethods } from '../../proto/duzaziru/v1/account_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { tailnetsOf } from '../mcp/accountServers.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';
import { teamsOf } from '../world/teams.ts';
import type { Consents } from './consents.ts';

const searchesOf = (account: CloudAccount) =>
  account.keep('tailnet searches', () => ({
    byTeam: {} as Record<number, { url: string; isGranted?: boolean }>,
  }));

const suffixOf = (teamId: number, at: number) => `team${teamId}-${at + 1}.ts.net`;

/** The user manages the tailnets of their teams. Signing in on the consent page finds one more each time. */
export const tailnetMethods = (consents: Consents) =>
  backendMethods('DashboardService', AccountMethods, {
    getTeamTailnet(_, context) {
      const account = callerOf(context);
      const { byTeam, active } = tailnetsOf(account);
      return {
        teams: teamsOf(account).all.map(({ id, name }) => {
          const suffixes = byTeam[id] ?? [];
          return {
            teamId: id,
            teamName: name,
            available: true,
            canManage: true,
            multipleAvailable: true,
            enabled: suffixes.length > 0,
            magicDnsSuffix: suffixes[0] ?? '',
            magicDnsSuffixes: suffixes,
            tailnetNames: Object.fromEntries(suffixes.map((suffix) => [suffix, `Workshop ${suffix[4]}`])),
            memberDeviceCount: suffixes.length * 3,
          };
        }),
        active: { ...active, chosen: true },
      };
    },
    setActiveTailnet({ choice, personalAccountKey, magicDnsSuffix }, context) {
      if (choice.case === undefined) throw new Refused('invalid', 'No tailnet was chosen.');
      tailnetsOf(callerOf(context)).active = { choice, personalAccountKey, magicDnsSuffix };
      return {};
    },
    updateTeamTailnet({ teamId, enabled, consent, magicDnsSuffixes }, context) {
      if (enabled && !consent) throw new Refused('invalid', 'Nobody has agreed to it.');
      tailnetsOf(callerOf(context)).byTeam[teamId] = enabled ? magicDnsSuffixes : [];
      return {};
    },
    discoverTeamTailnetSuffix({ teamId }, context) {
      const account = callerOf(context);
      const { byTeam } = searchesOf(account);
      const known = byTeam[teamId];
      if (!known) {
        const { url } = consents.ask({
          name: 'your tailnet',
          onDecided(isGranted) {
            const search = byTeam[teamId];
            if (search) search.isGranted = isGranted;
          },
        });
        byTeam[teamId] = { url };
        return { signInUrl: url };
      }
      if (known.isGranted === undefined) return { signInUrl: known.url };
      delete byTeam[teamId];
      const found = tailnetsOf(account).byTeam[teamId]?.length ?? 0;
      return known.isGranted
        ? { magicDnsSuffix: suffixOf(teamId, found), tailnetName: `Workshop ${teamId}` }
        : { failureReason: 'The sign-in was refused.' };
    },
  });

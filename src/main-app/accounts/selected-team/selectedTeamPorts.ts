import {
  type AccountScope,
  accountScopeOfPrincipal,
} from '../../../foundation/model/accounts/accountScope.ts';
import type { SelectedTeam } from '../../../contracts/host/teams.ts';
import type { TeamId } from './scopeState.ts';
import type { Team, TeamFacts } from './teamResolution.ts';

export interface SelectedTeamPorts {
  /** Scope of the account that the token in use belongs to; undefined while nobody is signed in. */
  readAccountScope(): Promise<AccountScope | undefined>;
  readSelectedTeamId(scope: AccountScope): Promise<number | undefined>;
  writeSelectedTeamId(
    teamId: number | undefined,
    scope: AccountScope,
  ): Promise<{ kind: 'updated' | 'superseded' }>;
  /** As that account, and in the team that the user has asked for, if any. */
  fetchMemberships(of: { slot: string; pickedTeamId: number | null }): Promise<readonly Team[]>;
  /** Whether the team lets the account in, asked as a member of that team. */
  readTeamAccess(of: { slot: string; teamId: number }): Promise<boolean>;
  readScopeGateOn(): TeamFacts['scopeGate'];
  exposeScopeGate(): void;
  /** Answers whether the box has it now. */
  resyncHostMirror(of: { slot: string; teamId: TeamId }): Promise<boolean>;
  /** Reads anew everything else that belongs to the team. */
  reloadAccount(): Promise<void>;
  onChange(change: SelectedTeam & { kept: boolean }): void;
  onProblem(leg: string, error: unknown): void;
  /** Called with the outcome of comparing the stored team with the memberships. */
  onResolved(outcome: string): void;
}

interface TeamQuestion {
  slot: string;
  pickedTeamId: number | null;
}

/** Fails as a whole: a decision from half of the facts could take a team away from its member. */
export async function readTeamFacts(
  ports: SelectedTeamPorts,
  { slot, pickedTeamId }: TeamQuestion,
): Promise<TeamFacts> {
  const scope = accountScopeOfPrincipal({ principal: slot });
  const [storedTeamId = null, memberships] = await Promise.all([
    ports.readSelectedTeamId(scope),
    ports.fetchMemberships({ slot, pickedTeamId }),
  ]);
  const isKept = memberships.some(({ id }) => id === storedTeamId);
  // Each team costs a call, and if the stored one stays, nobody needs to know about the others.
  const asked = memberships.filter(({ id }) => (pickedTeamId === null ? !isKept : id === pickedTeamId));
  const access = await Promise.all(asked.map(({ id: teamId }) => ports.readTeamAccess({ slot, teamId })));
  const tokenScope = await ports.readAccountScope();
  if (!tokenScope) throw new Error('Nobody is signed in any more');
  return {
    tokenScope,
    storedTeamId,
    memberships,
    candidates: asked.filter((_, index) => access[index]),
    scopeGate: ports.readScopeGateOn(),
  };
}

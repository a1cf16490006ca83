import type { CloudAccount } from './accounts.ts';

export interface CloudTeam {
  /** The app takes members of team 1 for its makers. */
  id: number;
  name: string;
  /** Members, who may not have signed in yet. Somebody who signs in with a member's address becomes that person. */
  people?: readonly { userId: number; displayName: string; email: string }[];
  groups?: readonly { id: number; name: string; userIds: readonly number[] }[];
  /** The team's organization, with all of its teams. */
  organization?: { name: string; teams: readonly { id: number; name: string }[] };
  hasBilling?: boolean;
  isEnterprise?: boolean;
  /** False for a team that is the user's only through an organization. */
  isDirectMember?: boolean;
}

export const teamsOf = (account: CloudAccount) =>
  account.keep<{ all: readonly CloudTeam[] }>('teams', () => ({ all: [] }));

/** The team that counts until the user selects one: one of their own, preferably one that pays. */
export function usualTeamOf(account: CloudAccount): CloudTeam | undefined {
  const own = teamsOf(account).all.filter(({ isDirectMember = true }) => isDirectMember);
  return own.find(({ hasBilling = true }) => hasBilling) ?? own[0];
}

export function setTeams(account: CloudAccount, teams: readonly CloudTeam[]): void {
  teamsOf(account).all = teams;
  account.changes.tell({ kind: 'teams' });
}

export const nameOf = ({ identity }: CloudAccount) => `${identity.firstName} ${identity.lastName}`.trim();

/** The user, the people that the team names, and whoever else has signed in to it. */
export function membersOf(viewer: CloudAccount, { id, people = [] }: CloudTeam) {
  const personOf = (user: CloudAccount) => {
    const { userId, email } = user.identity;
    return { userId, email, displayName: nameOf(user) };
  };
  const users = viewer.allAccounts().filter((user) => teamsOf(user).all.some((team) => team.id === id));
  const all = [personOf(viewer), ...people, ...users.map(personOf)];
  return all
    .filter(({ userId }, at) => all.findIndex((first) => first.userId === userId) === at)
    .map((person) => ({ ...person, isViewer: person.userId === viewer.identity.userId }));
}

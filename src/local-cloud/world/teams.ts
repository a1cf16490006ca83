import type { CloudAccount } from './accounts.ts';

export interface CloudTeam {
  /** The app takes members of team 1 for its makers. */
  id: number;
  name: string;
  /** Members who have no account in this cloud. */
  people?: readonly { userId: number; displayName: string; email: string }[];
  hasBilling?: boolean;
  isEnterprise?: boolean;
  /** False for a team that is the user's only through an organization. */
  isDirectMember?: boolean;
}

export const teamsOf = (account: CloudAccount) =>
  account.keep<{ all: readonly CloudTeam[] }>('teams', () => ({ all: [] }));

/** The user comes first. */
export function membersOf({ identity }: CloudAccount, { people = [] }: CloudTeam) {
  const { userId, email, firstName, lastName } = identity;
  const viewer = { userId, email, displayName: `${firstName} ${lastName}`.trim(), isViewer: true };
  return [viewer, ...people.map((person) => ({ ...person, isViewer: false }))];
}

import type { CloudAccount } from './accounts.ts';

export interface CloudTeam {
  /** The app takes members of team 1 for its makers. */
  id: number;
  name: string;
  hasBilling?: boolean;
  isEnterprise?: boolean;
  /** False for a team that is the user's only through an organization. */
  isDirectMember?: boolean;
}

export const teamsOf = (account: CloudAccount) =>
  account.keep<{ all: readonly CloudTeam[] }>('teams', () => ({ all: [] }));

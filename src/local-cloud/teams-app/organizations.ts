import type { OwnedBot } from '../sharing/grants.ts';
import type { CloudAccount } from '../world/accounts.ts';

export interface Organization {
  id: string;
  name: string;
  /** Otherwise the app is added at once. */
  asksItsAdmin: boolean;
}

/** The organizations of every user in Microsoft 365. */
export const ORGANIZATIONS: readonly Organization[] = [
  { id: 'harbour-365', name: 'Harbour Studio', asksItsAdmin: false },
  { id: 'coast-path-365', name: 'Coast Path Volunteers', asksItsAdmin: true },
];

export const organizationNamed = (id: string | undefined) =>
  ORGANIZATIONS.find((organization) => organization.id === id);

export interface TeamsApp {
  organizationId: string;
  status: 'being-made' | 'pending' | 'installed' | 'removed-there';
  readyAtMs: number;
  filedAtMs: number;
  /** The teams to which it was added. With an `addedAtMs` of 0, one of the team's owners still has to agree. */
  teams: { id: string; name: string; addedAtMs: number }[];
  needsUpdate?: boolean;
  isUpdateInReview?: boolean;
  /** A rule of the organization keeps the Bot from answering. */
  isHeldByPolicy?: boolean;
}

/** What an account has in Microsoft Teams. */
interface TeamsRecord {
  /** The app's own teams for which the user, as their admin, has enabled Microsoft Teams. */
  enabledTeamIds: number[];
  /** The organizations that anyone has connected for the account's Bots, the newest last. */
  connections: { organizationId: string; userId: number; email: string; atMs?: number }[];
  apps: Record<string, TeamsApp>;
  /** What an admin wrote when refusing a Bot. */
  rejections: Record<string, string>;
  /** Where the user has linked their own identity, and when. */
  linkedAtMs: Record<string, number>;
}

export const teamsRecordOf = (account: CloudAccount) =>
  account.keep<TeamsRecord>('teams apps', () => ({
    enabledTeamIds: [],
    connections: [],
    apps: {},
    rejections: {},
    linkedAtMs: {},
  }));

/** Bots that belong to no team need nobody's permission. */
export const isEnabledFor = (account: CloudAccount, teamId: number | undefined): boolean =>
  teamId === undefined ||
  account.allAccounts().some((one) => teamsRecordOf(one).enabledTeamIds.includes(teamId));

export const appOf = ({ owner, bot }: OwnedBot): TeamsApp | undefined => teamsRecordOf(owner).apps[bot.id];

export function connect(owner: CloudAccount, user: CloudAccount, organizationId: string, atMs: number): void {
  const record = teamsRecordOf(owner);
  const { userId, email } = user.identity;
  const others = record.connections.filter((one) => one.organizationId !== organizationId);
  record.connections = [...others, { organizationId, userId, email, atMs }];
}

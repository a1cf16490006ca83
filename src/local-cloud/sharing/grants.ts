import { Code, ConnectError } from '@connectrpc/connect';
import { backendHeaders, type SharingHint } from '../../contracts/host/backendWire.ts';
import type { CloudAccount } from '../world/accounts.ts';
import type { Bot, Reach } from '../world/bot.ts';
import { teamsOf } from '../world/teams.ts';

export interface Grant {
  /** The whole team, one of its groups, or the id of a user. */
  to: 'team' | `group:${number}` | number;
  isManager: boolean;
  invitedAsEmail?: string;
}

export interface Invite {
  code: string;
  email: string;
  state: 'open' | 'accepted' | 'revoked';
  createdAtMs: number;
  lastSharedAtMs: number;
}

export interface Sharing {
  grants: Grant[];
  /** Grows with each change of the grants. */
  version: number;
  invites: Invite[];
}

export const WHOLE_TEAM: Grant = { to: 'team', isManager: false };

/** A team Bot that nobody has shared by hand, as those of a new account, is open to its team. */
export const sharingOf = (owner: CloudAccount, bot: Bot) =>
  owner.keep<Sharing>(`sharing/${bot.id}`, () => ({
    grants: bot.team && !bot.team.isGrantsOnly ? [WHOLE_TEAM] : [],
    version: 0,
    invites: [],
  }));

export function setGrants(owner: CloudAccount, bot: Bot, grants: Grant[]): void {
  const sharing = sharingOf(owner, bot);
  sharing.grants = grants;
  sharing.version += 1;
  owner.bots.edit(bot.id, { hasGrants: grants.length > 0 });
}

/** Takes the place of what the same person had; without `grant`, they have nothing any more. */
export function changeGrant(owner: CloudAccount, bot: Bot, to: Grant['to'], grant?: Omit<Grant, 'to'>): void {
  const others = sharingOf(owner, bot).grants.filter((held) => held.to !== to);
  setGrants(owner, bot, grant ? [...others, { ...grant, to }] : others);
}

export const isInTeam = (account: CloudAccount, teamId: number | undefined) =>
  teamsOf(account).all.some(({ id }) => id === teamId);

export const groupsOf = ({ owner, bot }: { owner: CloudAccount; bot: Bot }) =>
  teamsOf(owner).all.find(({ id }) => id === bot.team?.id)?.groups ?? [];

export const groupOf = (to: Grant['to'], shared: { owner: CloudAccount; bot: Bot }) =>
  groupsOf(shared).find(({ id }) => to === `group:${id}`);

/** How somebody other than its owner gets to a Bot; null when they don't. Grants wait for a Bot to be published. */
export function reachOf(user: CloudAccount, owner: CloudAccount, bot: Bot): Reach | null {
  const { team } = bot;
  if (team && !team.isGrantsOnly && team.publishedAtMs === null) return null;
  const { userId } = user.identity;
  const held = sharingOf(owner, bot).grants.filter(({ to }) =>
    to === 'team'
      ? isInTeam(user, team?.id)
      : to === userId || groupOf(to, { owner, bot })?.userIds.includes(userId),
  );
  if (held.length === 0) return null;
  return {
    through: held.every(({ to }) => to === 'team') ? 'team' : 'direct',
    canManage: held.some(({ isManager }) => isManager),
  };
}

export const mayUse = (user: CloudAccount, owner: CloudAccount, bot: Bot) =>
  user === owner || reachOf(user, owner, bot) !== null;

export const userOf = ({ allAccounts }: CloudAccount, userId: number) =>
  allAccounts().find(({ identity }) => identity.userId === userId);

export const sharingRefusal = (hint: SharingHint) =>
  new ConnectError(hint, Code.FailedPrecondition, { [backendHeaders.sharingHint]: hint });

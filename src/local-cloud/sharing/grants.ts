import { Code, ConnectError } from '@connectrpc/connect';
import { backendHeaders, type SharingHint } from '../../contracts/host/backendWire.ts';
import type { CloudAccount } from '../world/accounts.ts';
import type { Bot, Reach } from '../world/bot.ts';
import { teamsOf } from '../world/teams.ts';

export interface Grant {
  /**
   * The whole team, its organization, another team of that organization, one of the team's groups, or the id of a user.
   */
  to: 'team' | 'organization' | `team:${number}` | `group:${number}` | number;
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

/** A team Bot that nobody has shared by hand, such as those of a new account, is open to its team. */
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

/** Replaces the grant that `to` has; without `grant`, removes it. */
export function changeGrant(owner: CloudAccount, bot: Bot, to: Grant['to'], grant?: Omit<Grant, 'to'>): void {
  const others = sharingOf(owner, bot).grants.filter((held) => held.to !== to);
  setGrants(owner, bot, grant ? [...others, { ...grant, to }] : others);
}

export const isInTeam = (account: CloudAccount, teamId: number | undefined) =>
  teamsOf(account).all.some(({ id }) => id === teamId);

export interface OwnedBot {
  owner: CloudAccount;
  bot: Bot;
}

export const teamOf = ({ owner, bot }: OwnedBot) => teamsOf(owner).all.find(({ id }) => id === bot.team?.id);

export const otherTeamsOf = (shared: OwnedBot) =>
  teamOf(shared)?.organization?.teams.filter(({ id }) => id !== shared.bot.team?.id) ?? [];

export const groupOf = (to: Grant['to'], shared: OwnedBot) =>
  teamOf(shared)?.groups?.find(({ id }) => to === `group:${id}`);

function isGrantedTo(user: CloudAccount, { to }: Grant, shared: OwnedBot): boolean {
  const { userId } = user.identity;
  const ownTeamIds = to === 'team' || to === 'organization' ? [shared.bot.team?.id] : [];
  const otherTeams = otherTeamsOf(shared).filter(({ id }) => to === 'organization' || to === `team:${id}`);
  return (
    to === userId ||
    groupOf(to, shared)?.userIds.includes(userId) ||
    [...ownTeamIds, ...otherTeams.map(({ id }) => id)].some((id) => isInTeam(user, id))
  );
}

const isBroad = ({ to }: Grant) => typeof to === 'string' && !to.startsWith('group:');

/** A Bot that is to be published to its team, and isn't yet. */
export const isDraft = ({ team }: Pick<Bot, 'team'>) => team?.publishedAtMs === null && !team.isGrantsOnly;

/** How somebody other than its owner gets to a Bot; null when they don't. Grants count only once a Bot is published. */
export function reachOf(user: CloudAccount, owner: CloudAccount, bot: Bot): Reach | null {
  if (bot.memberIds)
    return bot.people.some(({ userId }) => userId === user.identity.userId)
      ? { through: 'direct', canManage: false }
      : null;
  if (isDraft(bot)) return null;
  const held = sharingOf(owner, bot).grants.filter((grant) => isGrantedTo(user, grant, { owner, bot }));
  if (held.length === 0) return null;
  return {
    through: held.every(isBroad)
      ? 'team'
      : held.some(({ to }) => typeof to === 'number')
        ? 'direct'
        : 'group',
    canManage: held.some(({ isManager }) => isManager),
  };
}

export const mayUse = (user: CloudAccount, owner: CloudAccount, bot: Bot) =>
  user === owner || reachOf(user, owner, bot) !== null;

export const userOf = ({ allAccounts }: CloudAccount, userId: number) =>
  allAccounts().find(({ identity }) => identity.userId === userId);

export const sharingRefusal = (hint: SharingHint) =>
  new ConnectError(hint, Code.FailedPrecondition, { [backendHeaders.sharingHint]: hint });

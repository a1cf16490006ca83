import { Code, ConnectError } from '@connectrpc/connect';
import { backendHeaders, type SharingHint } from '../../contracts/host/backendWire.ts';
import type { Accounts, CloudAccount } from '../world/accounts.ts';
import type { Bot } from '../world/bot.ts';
import { teamsOf } from '../world/teams.ts';

export interface Grant {
  /** The whole team, or the id of a user. */
  to: 'team' | number;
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

export const sharingOf = (owner: CloudAccount, bot: Bot) =>
  owner.keep<Sharing>(`sharing/${bot.id}`, () => ({ grants: [], version: 0, invites: [] }));

export function setGrants(owner: CloudAccount, bot: Bot, grants: Grant[]): void {
  const sharing = sharingOf(owner, bot);
  sharing.grants = grants;
  sharing.version += 1;
  owner.bots.edit(bot.id, {});
}

/** Takes the place of what the same person had; without `grant`, they have nothing any more. */
export function changeGrant(owner: CloudAccount, bot: Bot, to: Grant['to'], grant?: Omit<Grant, 'to'>): void {
  const others = sharingOf(owner, bot).grants.filter((held) => held.to !== to);
  setGrants(owner, bot, grant ? [...others, { ...grant, to }] : others);
}

export const isInTeam = (account: CloudAccount, teamId: number | undefined) =>
  teamsOf(account).all.some(({ id }) => id === teamId);

export const mayUse = (user: CloudAccount, owner: CloudAccount, bot: Bot) =>
  user === owner ||
  sharingOf(owner, bot).grants.some(({ to }) =>
    to === 'team' ? isInTeam(user, bot.team?.id) : to === user.identity.userId,
  );

export const nameOf = ({ identity }: CloudAccount) => `${identity.firstName} ${identity.lastName}`.trim();

export const userOf = (accounts: Accounts, userId: number) =>
  accounts.all().find(({ identity }) => identity.userId === userId);

export const sharingRefusal = (hint: SharingHint) =>
  new ConnectError(hint, Code.FailedPrecondition, { [backendHeaders.sharingHint]: hint });

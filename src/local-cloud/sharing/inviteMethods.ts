import { randomBytes } from 'node:crypto';
import type { HandlerContext } from '@connectrpc/connect';
import { appLinks } from '../../foundation/deeplink/appLinks.ts';
import { DAY_MS } from '../../foundation/timing/durations.ts';
import {
  AgentAccessMethods,
  OrvoBotAgentAccessInviteAcceptOutcome as Outcome,
  OrvoBotAgentAccessInviteAcceptStatus as Status,
  OrvoBotAgentAccessInviteRecipientMatch as Match,
  OrvoBotAgentAccessInviteState as State,
} from '../../proto/duzaziru/v1/agent_access_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { photoUrlOf } from '../invites/photos.ts';
import type { CloudParts } from '../parts.ts';
import type { Bot } from '../world/bot.ts';
import { nameOf, teamsOf } from '../world/teams.ts';
import { originalOf, requireBotFor } from './botAccess.ts';
import { changeGrant, type Invite, mayUse, type Sharing, sharingOf, sharingRefusal } from './grants.ts';

export const INVITE_VALID_MS = 14 * DAY_MS;
const MOST_OPEN = 20;

const STATES = { open: State.OPEN, accepted: State.ACCEPTED, revoked: State.REVOKED, expired: State.EXPIRED };
const OUTCOMES = {
  open: Outcome.GRANTED,
  accepted: Outcome.ALREADY_ACCEPTED,
  revoked: Outcome.REVOKED,
  expired: Outcome.EXPIRED,
};

export const newInvite = (email: string, atMs: number): Invite => ({
  code: randomBytes(18).toString('base64url'),
  email,
  state: 'open',
  createdAtMs: atMs,
  lastSharedAtMs: atMs,
});

export const inviteUrlOf = (id: string, token: string) => appLinks.buildUrl('agent-invite', { id, token });

/** No mail leaves this cloud: the invite's address is all there is. */
export function inviteMethods({
  accounts,
  clock,
  habits,
}: Pick<CloudParts, 'accounts' | 'clock' | 'habits'>) {
  const stateOf = ({ state, lastSharedAtMs }: Invite) =>
    state === 'open' && clock.now() >= lastSharedAtMs + INVITE_VALID_MS ? 'expired' : state;
  const openOf = ({ invites }: Sharing) => invites.filter((invite) => stateOf(invite) === 'open');
  const capUsageOf = (sharing: Sharing) => ({ used: openOf(sharing).length, limit: MOST_OPEN });
  const ownSharing = (agentId: string, context: HandlerContext) => {
    const { owner, bot } = requireBotFor(callerOf(context), agentId, 'own');
    return { owner, bot, sharing: sharingOf(owner, bot) };
  };
  const find = (code: string) => {
    for (const owner of accounts.all())
      for (const bot of owner.bots.all().filter(({ runsOn }) => runsOn === 'server')) {
        const invite = sharingOf(owner, bot).invites.find((held) => held.code === code);
        if (invite) return { owner, bot, invite };
      }
    return undefined;
  };

  return backendMethods('OrvoBotService', AgentAccessMethods, {
    createOrvoBotAgentAccessInvite(request, context) {
      const { owner, bot, sharing } = ownSharing(request.agentId, context);
      if (habits.sharing?.isDisabled) throw sharingRefusal('sharing-disabled');
      const email = request.email.trim().toLowerCase();
      if (!/^[^\s@]+@[^\s@]+$/.test(email)) throw sharingRefusal('invalid-email');
      if (accounts.all().some((user) => user.identity.email === email && mayUse(user, owner, bot)))
        throw sharingRefusal('already-has-access');
      const isTeamAccount = accounts
        .all()
        .some((user) => user.identity.email === email && teamsOf(user).all.length > 0);
      if (habits.sharing?.refusesTeamAccounts && isTeamAccount) throw sharingRefusal('team-account');
      const known = openOf(sharing).find((held) => held.email === email);
      if (!known && openOf(sharing).length >= MOST_OPEN) throw sharingRefusal('cap-reached');
      const now = clock.now();
      const invite = known ?? newInvite(email, now);
      invite.lastSharedAtMs = now;
      if (!known) sharing.invites.push(invite);
      return {
        invite: recordOf(invite),
        inviteCreated: !known,
        inviteUrl: inviteUrlOf(bot.id, invite.code),
        capUsage: capUsageOf(sharing),
      };
    },
    listOrvoBotAgentAccessInvites({ agentId }, context) {
      const { sharing } = ownSharing(agentId, context);
      return { invites: openOf(sharing).map(recordOf), capUsage: capUsageOf(sharing) };
    },
    revokeOrvoBotAgentAccessInvite({ agentId, email }, context) {
      const { sharing } = ownSharing(agentId, context);
      const revoked = openOf(sharing).filter((invite) => invite.email === email.trim().toLowerCase());
      for (const invite of revoked) invite.state = 'revoked';
      return { revokedCount: revoked.length, capUsage: capUsageOf(sharing) };
    },
    previewOrvoBotAgentAccessInvite({ code }, context) {
      const found = find(code);
      if (!found) return { found: false };
      const { owner, bot, invite } = found;
      const isRecipient = invite.email === callerOf(context).identity.email;
      return {
        found: true,
        recipientMatch: isRecipient ? Match.MATCHES : Match.DOES_NOT_MATCH,
        sender: { displayName: nameOf(owner), avatarUrl: photoUrlOf(owner.identity.userId, context) },
        invites: [{ bot: faceOf(bot), state: STATES[stateOf(invite)] }],
      };
    },
    acceptOrvoBotAgentAccessInvite({ code }, context) {
      const recipient = callerOf(context);
      const { identity } = recipient;
      const found = find(code);
      if (!found) return { status: Status.INVALID_CODE };
      const { owner, bot, invite } = found;
      if (invite.email !== identity.email) return { status: Status.RECIPIENT_MISMATCH };
      const state = stateOf(invite);
      if (state === 'open') {
        invite.state = 'accepted';
        if (!sharingOf(owner, bot).grants.some(({ to }) => to === identity.userId))
          changeGrant(owner, bot, identity.userId, { isManager: false, invitedAsEmail: invite.email });
      }
      const standIn = recipient.bots.all().find((held) => originalOf(recipient, held)?.bot === bot);
      // Somebody who has been removed since doesn't get back in with the old link.
      const outcome = state === 'accepted' && !standIn ? Outcome.REVOKED : OUTCOMES[state];
      return { status: Status.REDEEMED, items: [{ bot: faceOf(standIn ?? bot), outcome }] };
    },
  });
}

const faceOf = ({ id, name, avatarShape, avatarColor }: Bot) => ({
  agentId: id,
  name,
  avatarShape,
  avatarColor,
});

const recordOf = ({ email, createdAtMs, lastSharedAtMs }: Invite) => ({
  email,
  createdAtMs: BigInt(createdAtMs),
  lastSharedAtMs: BigInt(lastSharedAtMs),
  expiresAtMs: BigInt(lastSharedAtMs + INVITE_VALID_MS),
});

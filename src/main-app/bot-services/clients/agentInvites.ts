import type { AccessInvite, InviteCreation, InvitePreview } from '../../../contracts/host/botAccess.ts';
import type { ResultOf } from '../../../contracts/host/mainEdge.ts';
import { parseAgentId } from '../../../foundation/model/bots/agentId.ts';
import {
  type AcceptOrvoBotAgentAccessInviteResponse,
  type OrvoBotAgentAccessInvite,
  OrvoBotAgentAccessInviteAcceptOutcome as Outcome,
  OrvoBotAgentAccessInviteAcceptStatus as Status,
  OrvoBotAgentAccessInviteRecipientMatch as RecipientMatch,
  OrvoBotAgentAccessInviteState as State,
  type OrvoBotInviteCapUsage,
  type PreviewOrvoBotAgentAccessInviteResponse,
} from '../../../proto/duzaziru/v1/agent_access_pb.js';
import { isRateLimitConnectError } from '../../accounts/backend/connectErrors.ts';
import { AccessService } from './agentAccess.ts';
import type { PhotoReference } from './agentFacts.ts';
import { type BotClientDeps, botClient, requireField } from './botClient.ts';
import { hasSharingHint, refusalOrThrow } from './sharingRefusal.ts';

type Acceptance = ResultOf<'acceptOrvoBotAgentInvite'>;

/** One code may hold invites to several Bots; `agentId` is the one whose link the user followed. */
interface InviteLink {
  code: string;
  agentId: string;
}

/** Access to a Bot for somebody who is known only by an address. */
export interface AgentInvitesClient {
  listInvites(agentId: string): Promise<ResultOf<'listOrvoBotAgentInvites'>>;
  createInvite(
    agentId: string,
    email: string,
    options: { sendEmail: boolean; language: string },
  ): Promise<InviteCreation>;
  revokeInvite(agentId: string, email: string): Promise<ResultOf<'revokeOrvoBotAgentInvite'>>;
  previewInvite(link: InviteLink): Promise<InvitePreview>;
  acceptInvite(link: InviteLink): Promise<Acceptance>;
}

export function createAgentInvitesClient(
  deps: BotClientDeps,
  { photoOf }: { photoOf: PhotoReference },
): AgentInvitesClient {
  const { service, callOptions } = botClient(AccessService, deps);
  return {
    async listInvites(agentId) {
      const { invites, capUsage } = await service().listOrvoBotAgentAccessInvites({ agentId }, callOptions);
      return { invites: invites.map(inviteOf), capUsage: capUsageOf(capUsage) };
    },
    async createInvite(agentId, email, { sendEmail, language }) {
      const procedure = 'CreateOrvoBotAgentAccessInvite';
      try {
        const reply = await service().createOrvoBotAgentAccessInvite(
          { agentId, email, sendEmail, language },
          callOptions,
        );
        return {
          kind: 'created',
          invite: inviteOf(requireField(procedure, 'invite', reply.invite)),
          inviteUrl: requireField(procedure, 'invite', reply.inviteUrl),
          reshared: !reply.inviteCreated,
          graceMs: Number(reply.graceMs),
          capUsage: capUsageOf(reply.capUsage),
          inviteEmailSent: reply.inviteEmailSent,
        };
      } catch (error) {
        if (hasSharingHint(error, 'invalid-email')) return { kind: 'invalid_email' };
        if (hasSharingHint(error, 'already-has-access')) return { kind: 'already_has_access' };
        if (hasSharingHint(error, 'team-account')) return { kind: 'team_account' };
        if (hasSharingHint(error, 'cap-reached')) return { kind: 'cap_reached' };
        return isRateLimitConnectError(error) ? { kind: 'rate_limited' } : refusalOrThrow(error);
      }
    },
    async revokeInvite(agentId, email) {
      const reply = await service().revokeOrvoBotAgentAccessInvite({ agentId, email }, callOptions);
      return { revokedCount: reply.revokedCount, capUsage: capUsageOf(reply.capUsage) };
    },
    previewInvite: async ({ code, agentId }) =>
      previewOf(await service().previewOrvoBotAgentAccessInvite({ code }, callOptions), agentId, photoOf),
    acceptInvite: async ({ code, agentId }) =>
      acceptanceOf(await service().acceptOrvoBotAgentAccessInvite({ code }, callOptions), agentId),
  };
}

const inviteOf = (invite: OrvoBotAgentAccessInvite): AccessInvite => ({
  email: invite.email,
  createdAtMs: Number(invite.createdAtMs),
  expiresAtMs: Number(invite.expiresAtMs),
  lastSharedAtMs: Number(invite.lastSharedAtMs),
});

const capUsageOf = (usage: OrvoBotInviteCapUsage | undefined) =>
  usage ? { used: usage.used, limit: usage.limit } : null;

function previewOf(
  reply: PreviewOrvoBotAgentAccessInviteResponse,
  followedId: string,
  photoOf: PhotoReference,
): InvitePreview {
  const { invites } = reply;
  if (!reply.found) return { kind: 'invalid', sender: null };
  if (reply.recipientMatch === RecipientMatch.UNKNOWN) return { kind: 'retry' };
  const sender = reply.sender
    ? { displayName: reply.sender.displayName, avatarPhoto: photoOf(reply.sender.avatarUrl || undefined) }
    : null;
  const { state, bot } =
    invites.find((invite) => invite.bot?.agentId === followedId) ??
    invites.find((invite) => invite.state === State.OPEN) ??
    invites[0] ??
    {};
  if (state === State.EXPIRED || state === State.REVOKED) return { kind: 'ended', sender };
  if (reply.recipientMatch === RecipientMatch.DOES_NOT_MATCH) return { kind: 'invalid', sender };
  if (state === State.ACCEPTED) return { kind: 'accepted', sender };
  const agentId = parseAgentId(bot?.agentId);
  if (state !== State.OPEN || !bot || agentId === null) return { kind: 'invalid', sender };
  const { name, avatarShape, avatarColor } = bot;
  const avatarPhoto = photoOf(bot.avatarUrl || undefined);
  return { kind: 'open', sender, bot: { agentId, name, avatarShape, avatarColor, avatarPhoto } };
}

function acceptanceOf(
  { status, items }: AcceptOrvoBotAgentAccessInviteResponse,
  followedId: string,
): Acceptance {
  if (status === Status.INVALID_CODE || status === Status.RECIPIENT_MISMATCH) return { kind: 'invalid' };
  if (status !== Status.REDEEMED) return { kind: 'retry' };
  const item = items.find(({ bot }) => bot?.agentId === followedId) ?? items[0];
  if (!item) return { kind: 'invalid' };
  const agentId = parseAgentId(item.bot?.agentId) ?? followedId;
  switch (item.outcome) {
    case Outcome.GRANTED:
      return { kind: 'granted', agentId, already: false, viewerIsOwner: false };
    case Outcome.ALREADY_ACCEPTED:
      return { kind: 'granted', agentId, already: true, viewerIsOwner: false };
    case Outcome.ALREADY_HELD:
      // The user may even be the Bot's owner.
      return { kind: 'granted', agentId, already: true };
    case Outcome.EXPIRED:
    case Outcome.REVOKED:
      return { kind: 'ended' };
    case Outcome.ACCEPTED_BY_SOMEONE_ELSE:
    case Outcome.NOT_IN_CODE:
    case Outcome.NOT_GRANTABLE:
      return { kind: 'invalid' };
    default:
      return { kind: 'retry' };
  }
}

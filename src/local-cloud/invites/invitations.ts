import type { CloudParts } from '../parts.ts';
import type { Script } from '../scripted-bot/turn.ts';
import { sharingOf } from '../sharing/grants.ts';
import { INVITE_VALID_MS, inviteUrlOf, newInvite } from '../sharing/inviteMethods.ts';
import type { CloudAccount } from '../world/accounts.ts';
import type { BotIdentity } from '../world/bot.ts';
import { ownTeamBot, rhys } from '../world/setup/everydayTeam.ts';
import { botIds, startingBotIdFor } from '../world/setup/startingIds.ts';

/** Rhys keeps this Bot to himself, so others get to it only by an invite. */
const sous: BotIdentity = {
  id: botIds.sous,
  name: 'Sous',
  description: 'Plans the week’s dinners from what’s in the fridge.',
  avatarShape: 'blob',
  avatarColor: 'orange',
  runsOn: 'server',
};

export function invitations({ accounts, clock }: Pick<CloudParts, 'accounts' | 'clock'>) {
  const linkFor = (email: string, { agoMs = 0, isRevoked = false } = {}) => {
    const sender = accounts.ofEmail(rhys.email);
    const bot = sender.bots.find(sous.id) ?? sender.bots.create(sous);
    const invite = newInvite(email, clock.now() - agoMs);
    sharingOf(sender, bot).invites.push(isRevoked ? { ...invite, state: 'revoked' } : invite);
    return inviteUrlOf(bot.id, invite.code);
  };

  const invite: Script = (turn) => {
    const { email } = turn.account.identity;
    const links = {
      'An open invitation': linkFor(email),
      'One that has expired': linkFor(email, { agoMs: INVITE_VALID_MS }),
      'One that was revoked': linkFor(email, { isRevoked: true }),
      'One for somebody else': linkFor(`not-${email}`),
      'One that never was': inviteUrlOf(sous.id, 'no-such-code'),
    };
    const lines = Object.entries(links).map(([label, url]) => `- ${label}: [invitation](${url})`);
    return turn.say(`Rhys shares his Bot Sous with these links:\n\n${lines.join('\n')}`, { pieces: 1 });
  };

  return {
    invite,
    inviteNewcomer(account: CloudAccount) {
      const messenger = account.bots.find(startingBotIdFor(account.identity, ownTeamBot.id));
      if (!messenger || messenger.owner) return;
      const content = `Rhys invites you to Sous, his kitchen Bot: [invitation](${linkFor(account.identity.email)})`;
      account.transcript(messenger.id).append({
        kind: 'send-message',
        message: { type: 'text', content },
        timestampMs: messenger.lastActivityAtMs,
      });
    },
  };
}

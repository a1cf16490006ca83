import type { BotSecret } from '../../contracts/host/botContents.ts';
import { noteBotSecret } from '../bot-contents/secretMethods.ts';
import { checkedCommands } from '../gateway/command.ts';
import type { CloudParts } from '../parts.ts';
import { requireBotFor } from '../sharing/botAccess.ts';
import { cardSecretNamesOf } from './secrets.ts';

/** The two ways in which a card's secret reaches a Bot. This box dropped what was typed, so it reveals a stand-in. */
export const cardSecretCommands = ({ clock }: CloudParts) =>
  checkedCommands({
    revealBoxCardSecrets({ names }, { account }) {
      const known = names.filter((name) => cardSecretNamesOf(account).includes(name));
      return { secrets: Object.fromEntries(known.map((name) => [name, `stand-in for ${name}`])) };
    },
    carryBoxSecretsToBot: ({ serverId, names }, { account }) => ({
      outcomes: names.map((name) => {
        if (!cardSecretNamesOf(account).includes(name)) return { name, outcome: 'missing' };
        const { owner, bot } = requireBotFor(account, serverId, 'manage');
        const secrets = owner.keep<BotSecret[]>(`secrets of ${bot.id}`, () => []);
        noteBotSecret(secrets, { name, description: '' }, clock.now());
        return { name, outcome: 'copied' };
      }),
    }),
  });

import type { BotSecret } from '../../contracts/host/botContents.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { noteBotSecret } from '../bot-contents/secretMethods.ts';
import type { Conversation } from '../conversations/conversations.ts';
import type { CloudParts } from '../parts.ts';
import type { Script } from '../scripted-bot/turn.ts';
import { savedWithOwner } from '../sharing/botAccess.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { type Card, type CardOutcome, messageOf, settleCard } from './settleCard.ts';

const REQUESTS: Record<string, { label: string; target: object } | undefined> = {
  bot: { label: 'Weather service key', target: { kind: 'bot-secret', name: 'WEATHER_KEY' } },
  plugin: { label: 'Almanac token', target: { kind: 'bot-plugin-variable', key: 'apiToken' } },
  discord: { label: 'Bot token', target: { kind: 'box-env', name: 'DISCORD_BOT_TOKEN' } },
  newer: { label: 'Signing key', target: { kind: 'hardware-key' } },
};
const DEMO_KEY = { label: 'Demo key', target: { kind: 'box-env', name: 'DEMO_KEY' } };

export const secret: Script = async (turn) => {
  const secretRequest = REQUESTS[turn.rest] ?? DEMO_KEY;
  const answer = await turn.ask({
    message: { type: 'secret-request', secretRequest },
    reason: secretRequest.label,
  });
  if (answer !== undefined) await turn.say('Thank you. I can use the key now, and never see it.');
};

/** The names of the box's variables that were filled from a card. */
export const cardSecretNamesOf = (account: CloudAccount): string[] =>
  account.keep<string[]>('card secret names', () => []);

/** Isn't given the secret: nothing here may keep it. */
export function noteSecret(card: Card, conversation: Conversation, { clock }: CloudParts): CardOutcome {
  const { account } = conversation;
  const outcome = settleCard(
    card,
    {
      isOpen: (entry) => messageOf(entry).type === 'secret-request' && !entry.secretProvided,
      settled: () => ({ secretProvided: true }),
      answer: 'provided',
    },
    conversation,
  );
  const entry = account.transcript(card.agentId, card.sessionId).find(card.entryId);
  const { kind, name } = targetOf(outcome === 'settled' && entry && messageOf(entry).secretRequest);
  if (typeof name !== 'string') return outcome;
  const names = cardSecretNamesOf(account);
  if (kind === 'box-env' && !names.includes(name)) names.push(name);
  if (kind === 'bot-secret') {
    const ofBot = savedWithOwner<BotSecret[]>(account, card.agentId, 'secrets', () => []);
    noteBotSecret(ofBot, { name, description: '' }, clock.now());
  }
  return outcome;
}

const targetOf = (request: unknown): Record<string, unknown> =>
  isUnknownRecord(request) && isUnknownRecord(request.target) ? request.target : {};

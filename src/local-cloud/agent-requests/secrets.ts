import type { Conversation } from '../conversations/conversations.ts';
import type { Script } from '../scripted-bot/turn.ts';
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

/** Isn't given the secret: nothing here may keep it. */
export const noteSecret = (card: Card, conversation: Conversation): CardOutcome =>
  settleCard(
    card,
    {
      isOpen: (entry) => messageOf(entry).type === 'secret-request' && !entry.secretProvided,
      settled: () => ({ secretProvided: true }),
      answer: 'provided',
    },
    conversation,
  );

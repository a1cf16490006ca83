import type { Conversation } from '../conversations/conversations.ts';
import type { Script } from '../scripted-bot/turn.ts';
import { type Card, type CardOutcome, messageOf, settleCard } from './settleCard.ts';

export const secret: Script = async (turn) => {
  const answer = await turn.ask({
    message: {
      type: 'secret-request',
      secretRequest: { label: 'Demo key', target: { kind: 'box-env', name: 'DEMO_KEY' } },
    },
    reason: 'Demo key',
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

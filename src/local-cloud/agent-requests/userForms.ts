import type { Conversation } from '../conversations/conversations.ts';
import type { Script } from '../scripted-bot/turn.ts';
import type { Entry } from '../world/transcript.ts';
import { type Card, type CardOutcome, messageOf, settleCard } from './settleCard.ts';

const delivery = {
  title: 'Delivery',
  instruction: 'Where should the parcel go?',
  fields: [
    { id: 'street', label: 'Street', type: 'text', required: true, secret: false },
    {
      id: 'day',
      label: 'Day',
      type: 'select',
      required: true,
      secret: false,
      options: ['Tuesday', 'Thursday'].map((label) => ({ label, value: label.toLowerCase() })),
    },
    { id: 'neighbour', label: 'A neighbour may take it', type: 'checkbox', required: false, secret: false },
    { id: 'doorCode', label: 'Door code', type: 'password', required: false, secret: true },
  ],
};

/** Fills the answers in somewhere else, where the first of them isn't taken. */
export const form: Script = async (turn) => {
  const answer = await turn.ask({
    message: { type: 'user-form', formRequest: delivery },
    reason: delivery.title,
    skipped: { formResolution: 'dismissed' },
  });
  if (answer === undefined) return;
  if (answer === '') return turn.say('All right, then it stays at the shop.');
  const entry = turn.ownLast();
  const outcomes = answer.split(' ').map((id) => ({ id, filled: true }));
  if (entry) turn.transcript.update(entry.id, { formFieldOutcomes: outcomes });
  await turn.wait(1000);
  const [first, ...others] = outcomes;
  const refused = { ...first, filled: false, fillFailed: true };
  if (entry) turn.transcript.update(entry.id, { formFieldOutcomes: [refused, ...others] });
  await turn.say('The shop didn’t take the first answer. The others are in.');
};

const isOpen = (entry: Entry) => messageOf(entry).type === 'user-form' && entry.formResolution === undefined;

/** The values may be secrets: from here on only the names of the filled fields are known. */
export function submitUserForm(
  card: Card,
  values: Readonly<Record<string, unknown>>,
  conversation: Conversation,
): CardOutcome {
  const filled = Object.keys(values).filter((id) => values[id] !== '');
  // An app that was away asks in this way whether the form still stands.
  if (filled.length === 0) {
    const entry = conversation.account.transcript(card.agentId, card.sessionId).find(card.entryId);
    return entry ? 'known' : 'closed';
  }
  const settled = () => ({ formResolution: 'submitted' });
  return settleCard(card, { isOpen, settled, answer: filled.join(' ') }, conversation);
}

export const dismissUserForm = (
  card: Card,
  mode: 'dismissed' | 'escalated',
  conversation: Conversation,
): CardOutcome =>
  settleCard(card, { isOpen, settled: () => ({ formResolution: mode }), answer: '' }, conversation);

import type { Conversation } from '../conversations/conversations.ts';
import type { Script } from '../scripted-bot/turn.ts';
import type { Entry } from '../world/transcript.ts';
import { type Card, type CardOutcome, messageOf, settleCard } from './settleCard.ts';

const body = 'Could you come on Friday morning instead, any time before noon? The tap can wait a day.';
const messages: Record<string, { type: string; draft: Record<string, unknown> }> = {
  email: {
    type: 'email-draft',
    draft: {
      from: 'ada.lovelace@example.test',
      to: ['rhys.howell@example.test'],
      cc: [],
      subject: 'Friday instead of Thursday?',
      body,
    },
  },
  slack: { type: 'slack-draft', draft: { workspace: 'Harbour Street', target: '#repairs', body } },
  meeting: {
    type: 'meeting-chat-draft',
    draft: { meetingId: 'meeting-1', meetingTitle: 'House meeting', body },
  },
  imessage: {
    type: 'imessage-draft',
    draft: { to: '+44 1632 960001', recipientName: 'Rhys Howell', body },
  },
};

export const draft: Script = async (turn) => {
  const message = messages[turn.rest || 'email'];
  if (!message) return turn.say(`I can write these drafts: ${Object.keys(messages).join(', ')}.`);
  // Without an answer the draft stays open: it can still be sent later.
  const answer = await turn.ask({ message, reason: 'A draft to send' });
  if (answer !== undefined) await turn.say(answer === 'sent' ? 'It’s on its way.' : 'All right, I won’t.');
};

const isOpen = (entry: Entry) => 'draft' in messageOf(entry) && entry.draftSendState === undefined;

/** `edited` is the draft as the user sends it. */
export function sendDraft(
  card: Card,
  edited: Readonly<Record<string, unknown>>,
  conversation: Conversation,
): CardOutcome {
  const settled = (entry: Entry) => {
    const message = messageOf(entry);
    const fields = Object.entries(message.draft ?? {}).map(([name, value]) => [name, edited[name] ?? value]);
    return { draftSendState: 'sent', message: { ...message, draft: Object.fromEntries(fields) } };
  };
  return settleCard(card, { isOpen, settled, answer: 'sent' }, conversation);
}

export const discardDraft = (card: Card, conversation: Conversation): CardOutcome =>
  settleCard(
    card,
    { isOpen, settled: () => ({ draftSendState: 'discarded' }), answer: 'discarded' },
    conversation,
  );

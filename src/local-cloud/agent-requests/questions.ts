import { inviteAnswerOf } from '../cards/calendar.ts';
import { answerCarryOver } from '../carry-over/carryOver.ts';
import type { Conversation } from '../conversations/conversations.ts';
import { signatureOf } from '../conversations/prompts.ts';
import type { Script } from '../scripted-bot/turn.ts';
import { textOf } from '../serving/loopback.ts';
import { type Entry, partOf } from '../world/transcript.ts';
import { type Card, type CardOutcome, messageOf, settleCard } from './settleCard.ts';

interface Widget {
  prompt: string;
  options: { value: string; label: string }[];
  allowCustom: boolean;
  multiSelect: boolean;
}

const days = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday'].map((label) => ({
  value: label.slice(0, 3).toLowerCase(),
  label,
}));

const photosSorted = Array.from({ length: 40 }, (_, index) => `- bay-${index + 1}.jpg`).join('\n');

export const ask: Script = async (turn) => {
  const multiSelect = turn.rest === 'many';
  const prompt = multiSelect ? 'Which days?' : 'Which day?';
  const widget: Widget = { prompt, options: days, allowCustom: true, multiSelect };
  const [answer] = await Promise.all([
    turn.ask({ message: { type: 'widget', widget }, reason: prompt, skipped: { widgetSkipped: true } }),
    // The Bot talks on, so that the open question leaves the view.
    turn.rest === 'aside' &&
      turn.say(`Meanwhile, I’m sorting photos:\n\n${photosSorted}\n\nThat’s all for now.`, { pieces: 4 }),
  ]);
  if (answer === undefined) return;
  const chosen = answer.split('\n').map((value) => days.find((day) => day.value === value)?.label ?? value);
  await turn.say(answer === '' ? 'Never mind, then.' : `You chose ${chosen.join(', ')}.`);
};

const isOpen = (entry: Entry) =>
  messageOf(entry).type === 'widget' &&
  entry.respondedValue === undefined &&
  !entry.widgetDismissed &&
  !entry.widgetSkipped;

export function respondToWidget(card: Card, value: string, conversation: Conversation): CardOutcome {
  const step = answerCarryOver(card, value, conversation.account);
  if (step) return step;
  const asked = conversation.account.transcript(card.agentId, card.sessionId).find(card.entryId);
  if (asked && messageOf(asked).type === 'calendar-event')
    return settleCard(card, inviteAnswerOf(value), conversation);
  // One choice is repeated as the user's message; several stay on the card.
  const isEchoed = (entry: Entry) =>
    (messageOf(entry).widget as Partial<Widget> | undefined)?.multiSelect !== true;
  const settled = (entry: Entry) => ({ respondedValue: value, respondedValueEchoed: isEchoed(entry) });
  const outcome = settleCard(card, { isOpen, settled, answer: value }, conversation);
  const transcript = conversation.account.transcript(card.agentId, card.sessionId);
  const entry = transcript.find(card.entryId);
  if (outcome === 'settled' && entry && isEchoed(entry)) {
    const { options } = messageOf(entry).widget as Widget;
    const content = options.find((option) => option.value === value)?.label ?? value;
    partOf(transcript, textOf(entry.taskId)).append({
      kind: 'message',
      role: 'user',
      content,
      ...signatureOf(conversation.account, card.agentId),
    });
  }
  return outcome;
}

export const dismissWidget = (card: Card, conversation: Conversation): CardOutcome =>
  settleCard(card, { isOpen, settled: () => ({ widgetDismissed: true }), answer: '' }, conversation);

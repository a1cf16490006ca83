import { type FormValues, formRequestOf } from '../../card-formats/forms/userForm.ts';
import { MINUTE_MS } from '../../foundation/timing/durations.ts';
import type { Conversation } from '../conversations/conversations.ts';
import type { CloudParts } from '../parts.ts';
import type { Script } from '../scripted-bot/turn.ts';
import { vaultOf } from '../vault/vaultItems.ts';
import type { Entry } from '../world/transcript.ts';
import { deliveryForm, formSamples } from './formSamples.ts';
import { saveFormToVault } from './formToVault.ts';
import { type Card, type CardOutcome, messageOf, settleCard } from './settleCard.ts';

/** Fills the answers in elsewhere. The first answer of the plain form is refused there. */
export const form: Script = async (turn) => {
  const formRequest = formSamples.get(turn.rest) ?? deliveryForm;
  const answer = await turn.ask({
    message: { type: 'user-form', formRequest },
    reason: formRequest.title,
  });
  if (answer === undefined) return;
  if (answer === '') return turn.say('All right, I’ll leave it.');
  const entry = turn.ownLast();
  const outcomes = answer.split(' ').map((id) => ({ id, filled: true }));
  if (entry) turn.transcript.update(entry.id, { formFieldOutcomes: outcomes });
  if (formRequest !== deliveryForm) return turn.say('That’s filled in.');
  await turn.wait(1000);
  const [first, ...others] = outcomes;
  const refused = { ...first, filled: false, fillFailed: true };
  if (entry) turn.transcript.update(entry.id, { formFieldOutcomes: [refused, ...others] });
  await turn.say('The shop didn’t take the first answer. The others are in.');
};

/** "phone question 5" waits five seconds. */
export const phoneQuestion =
  ({ clock }: CloudParts): Script =>
  async (turn) => {
    const waitMs = Number(/\d+$/.exec(turn.rest)?.[0]) * 1000 || 5 * MINUTE_MS;
    const formRequest = {
      title: 'Would a quarter to eight do as well?',
      instruction: 'The Harbour Table has nothing at seven.',
      fields: [{ id: 'answer', label: 'Answer', type: 'text', required: true }],
    };
    const message = {
      type: 'user-form',
      formRequest,
      phoneCallQuestion: { expiresAtMs: clock.now() + waitMs },
    };
    const skipped = { formResolution: 'dismissed' };
    const answer = await turn.ask({ message, reason: formRequest.title, skipped, waitMs });
    if (answer !== undefined) await turn.say(answer ? 'I’ve told them.' : 'I’ll say that we call back.');
  };

const isOpen = (entry: Entry) => messageOf(entry).type === 'user-form' && entry.formResolution === undefined;

/** The values may be secrets: past the vault, only the names of the filled fields are known. */
export function submitUserForm(
  { values, saveToVault, ...card }: Card & { values: FormValues; saveToVault: boolean },
  conversation: Conversation,
  parts: CloudParts,
): CardOutcome {
  const { account } = conversation;
  const entry = account.transcript(card.agentId, card.sessionId).find(card.entryId);
  const request = entry && formRequestOf({ message: messageOf(entry) });
  if (!entry || !request) return 'closed';
  // A call without values is how the app asks whether those that it sent have arrived.
  if (Object.keys(values).length === 0 && request.fields.length > 0) return 'known';
  const formSubmissionEffect =
    saveToVault && isOpen(entry) ? saveFormToVault(vaultOf(account, parts), request, values) : undefined;
  const filled = request.fields.filter(({ id, type }) =>
    type === 'checkbox' ? values[id] === 'true' : values[id],
  );
  const settled = () => ({
    formResolution: 'submitted',
    ...(formSubmissionEffect && { formSubmissionEffect }),
  });
  return settleCard(card, { isOpen, settled, answer: filled.map(({ id }) => id).join(' ') }, conversation);
}

export const dismissUserForm = (
  card: Card,
  mode: 'dismissed' | 'escalated',
  conversation: Conversation,
): CardOutcome =>
  settleCard(card, { isOpen, settled: () => ({ formResolution: mode }), answer: '' }, conversation);

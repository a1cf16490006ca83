import { randomUUID } from 'node:crypto';
import type { MethodArgs } from '../../contracts/coordinator/methodTable.ts';
import type { Script } from '../scripted-bot/turn.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';
import { changeEntry, type EntryPlace } from './changeEntry.ts';

export type LabelerAction = NonNullable<MethodArgs<'answerLabelerQuestion'>['action']>;

const options = [
  { id: 'yes', label: 'Yes, it did' },
  { id: 'partly', label: 'Partly' },
  { id: 'no', label: 'No' },
];

/** Only the backend takes the answer, so with a Bot in the box answering fails. */
export const labeler: Script = async (turn) => {
  await turn.say(
    'I moved the dentist to Tuesday at half past three, and told them that you may be five minutes late.',
  );
  turn.transcript.append({
    kind: 'labeler-question',
    labeler: 'task-completion',
    verdict: 'completed',
    requestId: randomUUID(),
    question: 'Did this do what you asked for?',
    state: 'pending',
    target: { kind: 'entry', entryId: turn.ownLast()?.id },
    options,
  });
};

export function answerLabeler(
  account: CloudAccount,
  place: EntryPlace,
  action: LabelerAction,
  answer: string,
): void {
  changeEntry(account, place, ['labeler-question'], () => {
    switch (action) {
      case 'answer':
        if (!options.some(({ id }) => id === answer))
          throw new Refused('invalid', 'That isn’t one of the answers.', 'labeler/unknown-answer');
        return { state: 'answered', answer };
      case 'dismiss':
        return { state: 'dismissed' };
      case 'stop_asking':
        return { state: 'dismissed', stopAsking: true };
      case 'undo':
        return { state: 'pending', answer: undefined, stopAsking: undefined };
    }
  });
}

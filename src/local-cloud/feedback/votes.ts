import { randomUUID } from 'node:crypto';
import type { MethodArgs } from '../../contracts/coordinator/methodTable.ts';
import type { Script } from '../scripted-bot/turn.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';
import { changeEntry, type EntryPlace } from './changeEntry.ts';

export type Vote = MethodArgs<'voteFeedback'>['action'];

export const feedback: Script = async (turn) => {
  await turn.say('That’s the last of the invoices filed.');
  turn.transcript.append({ kind: 'feedback', requestId: randomUUID(), type: 'turn', state: 'pending' });
};

/** A request goes from "pending" over "voted" to "submitted". Until then, the vote can be changed or taken back. */
export function vote(account: CloudAccount, place: EntryPlace, action: Vote): void {
  changeEntry(account, place, ['feedback'], ({ state }) => {
    if (action === 'submit') {
      if (state === 'pending') throw new Refused('conflict', 'Vote first.', 'feedback/no-vote');
      return { state: 'submitted' };
    }
    if (state === 'submitted')
      throw new Refused('conflict', 'This feedback has been sent.', 'feedback/closed');
    return action === 'revert'
      ? { state: 'pending', sentiment: undefined }
      : { state: 'voted', sentiment: action };
  });
}

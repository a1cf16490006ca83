import { randomUUID } from 'node:crypto';
import type { Script } from '../scripted-bot/turn.ts';
import { targetedFieldOf } from './targetedAsks.ts';

/** `grant other` is addressed to somebody else. */
export const grant: Script = async (turn) => {
  const ask = { requestId: randomUUID(), serverId: 'almanac', serverName: 'Almanac' };
  const message = (status: string) => ({ type: 'connector-grant', ask: { ...ask, status } });
  if (turn.rest === 'other') {
    const targeted = { forUser: { authId: 'somebody-else', name: 'Rhys' }, roomLineId: turn.prompt.entry.id };
    turn.transcript.append({ kind: 'send-message', message: message('pending'), targeted });
    return;
  }
  const answer = await turn.ask({
    message: message('pending'),
    entry: targetedFieldOf(turn),
    reason: 'Asks to use Almanac',
    skipped: { message: message('expired') },
  });
  if (answer !== undefined)
    await turn.say(answer === 'skipped' ? 'I’ll do without it.' : 'High tide is at ten past four.');
};

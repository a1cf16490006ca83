import { expect, test } from 'vitest';
import { prompt, question, reply, sent } from '../rows/testing/sampleEntries.ts';
import { lastSaidOf } from './chatLine.ts';

const approval = sent('a', { type: 'auto-review-approval', approval: { status: 'pending' } });

test.each([
  ['a request', [prompt('p'), approval, reply('r')], 'Delete the old files?', 'Delete the old files?'],
  ['a request for a login', [prompt('p'), sent('l', { type: 'credential-request' })], 'A login', 'A login'],
  ['a question', [prompt('p'), question('q')], 'Which one, please?', 'Which?'],
  ['a reply, once nothing is asked any more', [prompt('p'), approval, reply('r')], null, 'r'],
])('the line over an open page shows %s', (_, entries, awaited, text) =>
  expect(lastSaidOf(entries, awaited)).toMatchObject({ kind: 'reply', reply: { text } }),
);

test('the chat line over an open page shows the answer, even if it quotes the same message as the user', () => {
  const quoting = { replyTo: 'first' };
  const entries = [prompt('first'), reply('r'), prompt('again', quoting), reply('answer', quoting)];
  expect(lastSaidOf(entries, null)).toMatchObject({ kind: 'reply', reply: { text: 'answer' } });
});

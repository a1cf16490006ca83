import { expect, test } from 'vitest';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { createTexts } from '../../../foundation/messages/texts.ts';
import { talkSince } from './mountedTalk.ts';

const texts = createTexts([{ locale: 'en', messages: {} }]);
const said = (id: string, content: string, role = 'user') =>
  ({ kind: 'message', id, role, content, timestampMs: 1 }) as TranscriptEntry;
const request = {
  kind: 'send-message',
  id: 'request',
  message: { type: 'local-tool-permission' },
  timestampMs: 1,
} as unknown as TranscriptEntry;

test('what a Bot waits for is said in the place of its card, until the talk goes on', () => {
  const wordsOf = (...entries: TranscriptEntry[]) =>
    talkSince(entries, 0, texts, 'Asks to use your computer').map(({ text }) => text);
  const [prompt, next] = [said('1', 'List my files'), said('2', 'Never mind')];
  expect(wordsOf(prompt)).toEqual(['List my files']);
  expect(wordsOf(prompt, request)).toEqual(['List my files', 'Asks to use your computer']);
  expect(wordsOf(prompt, request, next)).toEqual(['List my files', 'Never mind']);
});

import { expect, test } from 'vitest';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { panelHistory } from '../../../contracts/host/desktopMount.ts';
import { englishTexts as texts } from '../../../foundation/messages/testing/englishTexts.ts';
import { talkSince, withFailures } from './mountedTalk.ts';

const said = (id: string, content: string, role = 'user') =>
  ({ kind: 'message', id, role, content, timestampMs: 1 }) as TranscriptEntry;
const request = {
  kind: 'send-message',
  id: 'request',
  message: { type: 'local-tool-permission' },
  timestampMs: 1,
} as unknown as TranscriptEntry;

test('a Bot’s request is shown as text instead of a card, until the conversation goes on', () => {
  const wordsOf = (...entries: TranscriptEntry[]) =>
    talkSince(entries, 0, texts, 'Asks to use your computer').map(({ text }) => text);
  const [prompt, next] = [said('1', 'List my files'), said('2', 'Never mind')];
  expect(wordsOf(prompt)).toEqual(['List my files']);
  expect(wordsOf(prompt, request)).toEqual(['List my files', 'Asks to use your computer']);
  expect(wordsOf(prompt, request, next)).toEqual(['List my files', 'Never mind']);
});

test('a Bot’s consecutive files are counted together, and a prompt’s files along with its text', () => {
  const file = (id: string, url: string) =>
    ({ kind: 'send-message', id, message: { type: 'attachment', url }, timestampMs: 1 }) as TranscriptEntry;
  const added = (id: string, clientNonce: string) =>
    ({
      kind: 'user-attachment',
      id,
      file_path: `/${id}.png`,
      clientNonce,
      timestampMs: 1,
    }) as TranscriptEntry;
  const prompt = { ...said('words', 'Which is it?'), clientNonce: 'one' };
  const talk = [
    ...[added('a', 'one'), added('b', 'one'), prompt, added('c', 'two')],
    ...[file('map', '/map.png'), file('plan', '/plan.pdf'), said('later', 'There.', 'assistant')],
    file('photo', '/photo.png'),
  ];
  expect(talkSince(talk, 0, texts, 'Asks')).toEqual([
    { id: 'a', from: 'user', text: 'Which is it?', attachmentCount: 2 },
    { id: 'c', from: 'user', text: '', attachmentCount: 1 },
    { id: 'map', from: 'bot', text: 'Sent 2 files: 1 image and 1 PDF', attachmentCount: 0 },
    { id: 'later', from: 'bot', text: 'There.', attachmentCount: 0 },
    { id: 'photo', from: 'bot', text: 'Sent 1 image', attachmentCount: 0 },
  ]);
});

test('a prompt that was refused says so', () => {
  const talk = talkSince([said('1', 'List my files'), said('2', 'a'.repeat(900))], 0, texts, null);
  const failed = { nonce: 'n', kind: 'failed' } as const;
  const [sent, refused] = withFailures(talk, new Map([['2', failed]]), texts);
  expect(sent?.text).toBe('List my files');
  expect(refused?.text).toMatch(/^a{500,}\n.+$/);
  expect(panelHistory.check([refused], [])).toMatchObject({ ok: true, value: [refused] });
});

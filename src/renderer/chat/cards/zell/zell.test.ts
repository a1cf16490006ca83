import { expect, test } from 'vitest';
import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import type { SocialView } from '../../../../card-formats/zell/zell.ts';
import { isZellDraftAnswered, zellDraftOutcome } from './conversation.ts';
import { zellSendPrompt } from './draftTexts.ts';
import { textSegmentsOf } from './zellSegments.ts';

const draft = (state: 'draft' | 'sent' | 'discarded', text = 'Hello'): SocialView => ({
  view: 'draft',
  state,
  draft: { type: 'post', text },
});
const profile: SocialView = { view: 'profile', user: { username: 'nia', name: 'Nia' } };
const entryOf = (views: SocialView[], index: number): TranscriptEntry => ({
  kind: 'send-message',
  id: String(index),
  timestampMs: 0,
  message: {
    type: 'text',
    content: '- a',
    cards: { start: 0, items: views.map((zell) => ({ card: { kind: 'zell', v: 1, zell } })) },
  },
});

test.each([
  ['nothing', [[profile], [draft('draft')]], null],
  ['its own resolution', [[profile], [draft('draft')], [draft('sent')], [profile]], 'sent'],
  ['its resolution in the same entry', [[profile], [draft('draft'), draft('discarded')]], 'discarded'],
  ['the resolution of another text', [[profile], [draft('draft')], [draft('sent', 'Bye')]], 'superseded'],
  ['the same draft again', [[profile], [draft('draft')], [draft('draft')]], 'superseded'],
])('a draft followed by %s counts as “$2”', (_, entries, outcome) => {
  expect(zellDraftOutcome(entries.map(entryOf), { entryId: '1', cardIndex: 0 })).toBe(outcome);
});

test.each([
  ['Post my Zell draft without photo 1', true],
  ['Discard this Zell draft', true],
  ['What will people say to it?', false],
])('after “%s”, wherever it was sent, the draft is answered: %s', (content, isAnswered) => {
  const prompt: TranscriptEntry = { kind: 'message', id: 'p', role: 'user', content };
  const entries = [prompt, entryOf([draft('draft')], 1)];
  const place = { entryId: '1', cardIndex: 0 };
  expect(isZellDraftAnswered(entries, place)).toBe(false);
  expect(isZellDraftAnswered([...entries, prompt], place)).toBe(isAnswered);
});

test.each([
  [[], 'Post my Zell draft'],
  [['c', 'a'], 'Post my Zell draft without photo 1 and 3'],
  [['a', 'b', 'c'], 'Post my Zell draft without the photos'],
])('a draft without the photos %j is sent by “%s”', (removed, prompt) => {
  const media = ['a', 'b', 'c'].map((url) => ({ url }));
  expect(zellSendPrompt({ type: 'post', text: '', media }, removed)).toBe(prompt);
});

test('a mail address is no mention, an unlisted address no link, and a label can’t pose as another site', () => {
  const links = [{ url: 'https://odd.test/a', label: 'https://bank.test' }];
  expect(
    textSegmentsOf('@nia a@b.test https://x.test https://odd.test/a.', links).filter(
      ({ kind }) => kind !== 'text',
    ),
  ).toEqual([
    { kind: 'mention', username: 'nia' },
    { kind: 'link', url: 'https://odd.test/a', label: expect.stringContaining('odd.test') },
  ]);
});

import { expect, test } from 'vitest';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { texts } from '../../platform/messages/activeCatalog.ts';
import { createEntryFacts } from '../plane/models/entryFacts.ts';
import { isQuotedAbove, rowAdjacencyOf, rowGapKind, rowPresentation } from './adjacency.ts';
import { authorKeyOf, rowAccessibility } from './authorship.ts';
import { rowCacheKey } from './entryCacheKey.ts';
import { findOpenWidgetQuestion, findWaitingEntries } from './openQuestion.ts';
import { createRowModel } from './rowModel.ts';
import { isStandaloneEmoji } from './standaloneEmoji.ts';
import { file, prompt, question, reply, sent, TABLE_TEXT, toolCall } from './testing/sampleEntries.ts';

const member = { viewerAuthId: 'me', viewerIsOwner: false };

test.each([
  [prompt('a', { locallyAuthored: true }), 'user', 'You'],
  [prompt('a', { author: { kind: 'user', id: 'me' } }), 'user', 'You'],
  [prompt('a'), 'owner', 'Owner'],
  [prompt('a', { author: { kind: 'user', id: 'k', name: 'Kim' } }), 'user:k', 'Kim'],
  [prompt('a', { fromUser: { authId: 'l', name: 'Lou' } }), 'human:l', 'Lou'],
  [prompt('a', { channelSender: 'max' }), 'channel:max', 'max'],
  [reply('a', { author: { id: 'p', name: 'Pia' } }), 'member:p', 'Pia'],
  [reply('a'), 'assistant', 'Bot'],
])('the author of an entry, as a member sees it (%#)', (entry, key, name) => {
  expect([authorKeyOf(entry, member), rowAccessibility(texts.get(), entry, ' ', member).author]).toEqual([
    key,
    name,
  ]);
});

test('bubbles of one author join, and the indicator joins the Bot’s last bubble', () => {
  const [a, b] = [reply('a'), reply('b')];
  expect(rowAdjacencyOf(b, a, prompt('c'), false)).toMatchObject({
    isContinuedFromPrev: true,
    isContinuedToNext: false,
    isGroupStart: false,
    isGroupEnd: true,
  });
  const liked = reply('a', { reactions: [{ emoji: '👍', by: 'me' }] });
  expect(rowAdjacencyOf(b, liked, undefined, false).isContinuedFromPrev).toBe(false);
  expect(rowAdjacencyOf(b, question('q'), undefined, true)).toMatchObject({
    isContinuedFromPrev: false,
    isContinuedToNext: true,
    isGroupEnd: false,
  });
  expect(rowAdjacencyOf(prompt('c'), b, undefined, true)).toMatchObject({
    isGroupStart: true,
    isContinuedToNext: false,
    isGroupEnd: true,
  });
});

test.each([
  ['👍🏽', true],
  ['1️⃣ ℹ️ 🇩🇪', true],
  ['👩‍💻❤️‍🔥🏴󠁧󠁢󠁥󠁮󠁧󠁿\n', true],
  ['🎉🎉🎉🎉', false],
  ['42', false],
  ['ok 👍', false],
])('whether %j is drawn large: %s', (text, isLarge) => {
  expect(isStandaloneEmoji(text)).toBe(isLarge);
});

test('gaps above rows, and one quote for a message of several rows', () => {
  const entries = [
    prompt('a'),
    reply('b', { replyTo: 'a' }, TABLE_TEXT),
    reply('c'),
    toolCall('t'),
    reply('d'),
  ];
  const { rows } = createRowModel().fold(entries, { translate: texts.get(), today: new Date() });
  expect(rows.map((_, index) => rowGapKind(rows, index, member))).toEqual([
    'author-name',
    'author-name',
    'card-gap',
    'card-gap',
    'none',
    'group-gap',
  ]);
  expect(rows.filter((row) => rowPresentation(row).rendersReplyQuote)).toEqual([rows[1]]);
});

test('a picture and the words sent with it have one quote', () => {
  const replies = ['n', 'other'].map((clientNonce) => prompt(clientNonce, { clientNonce, replyTo: 'a' }));
  const entries = [{ ...file('b', 'n'), replyTo: 'a' }, ...replies];
  const { rows } = createRowModel().fold(entries, { translate: texts.get(), today: new Date() });
  expect(rows.map((_, index) => isQuotedAbove(rows, index))).toEqual([false, true, false]);
});

test('a question is open until it is passed over or the user writes', () => {
  const skipped = question('q', { widgetSkipped: true });
  expect(findOpenWidgetQuestion([question('q'), undefined, reply('a')])?.id).toBe('q');
  expect(findOpenWidgetQuestion([question('q'), prompt('a')])).toBeNull();
  expect(findOpenWidgetQuestion([skipped])).toBeNull();
  expect(findOpenWidgetQuestion([skipped], { isComposerAnswerPath: true })).toBe(skipped);
});

test('an answer to one of two questions leaves the other open, and other words close it', () => {
  const answered = question('q', { respondedValue: 'a', respondedValueEchoed: true });
  const answer = prompt('a', { content: 'Apples' });
  const openAfter = (...later: TranscriptEntry[]) => {
    const entries = [question('first'), answered, question('last'), ...later];
    const { staleWidgetIds } = createEntryFacts()(entries);
    const newest = findOpenWidgetQuestion(entries)?.id;
    return { newest, closed: [...staleWidgetIds] };
  };
  expect(openAfter(answer)).toEqual({ newest: 'last', closed: [] });
  expect(openAfter(answer, answer)).toEqual({ newest: undefined, closed: ['first', 'last'] });
});

test('a secret or a form waits until it is given or the user writes', () => {
  const [secret, form] = [{ type: 'secret-request' }, { type: 'user-form' }] as const;
  const entries = [
    sent('passed over', secret),
    prompt('a'),
    sent('given', secret, { secretProvided: true }),
    sent('secret', secret),
    sent('form', form),
  ];
  expect(findWaitingEntries(entries, 'me').map(({ id }) => id)).toEqual(['secret', 'form']);
});

test('an edit of the same length changes the cache key', () => {
  expect(rowCacheKey(prompt('a', { content: 'yes' }))).not.toBe(rowCacheKey(prompt('a', { content: 'no!' })));
  expect(rowCacheKey(reply('a', {}, 'yes'))).not.toBe(rowCacheKey(reply('a', {}, 'no!')));
  expect(rowCacheKey(reply('a'))).toBe(rowCacheKey(reply('a')));
});

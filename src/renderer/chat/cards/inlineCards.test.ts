import { expect, test } from 'vitest';
import type { ResultCard } from '../../../card-formats/resultCard.ts';
import { sampleCards } from '../../../card-formats/samples/sampleCards.ts';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { classifySendMessageRow } from '../rows/classifyCards.ts';
import { cardIdentityKey, cardSegmentsOf } from './inlineCards.ts';

const { weather, places, purchase, shopping, zell, dining } = sampleCards;
const messageOf = (content: string, start: number, cards: ResultCard[]) => ({
  content,
  cards: { items: cards.map((card) => ({ card })), start },
});

test('cards replace everything from the list on', () => {
  expect(cardSegmentsOf(messageOf('\r\n Lead  \n\n- a\n- b\nBye', 11, [weather, places]))?.segments).toEqual([
    { kind: 'text', text: ' Lead  ' },
    { kind: 'card', card: weather, cardIndex: 0 },
    { kind: 'card', card: places, cardIndex: 1 },
  ]);
  expect(cardSegmentsOf(messageOf(' \n- a', 2, [weather]))?.segments).toHaveLength(1);
});

test.each<[number, ResultCard[]]>([
  [1, [weather]],
  [-1, [weather]],
  [0.5, [weather]],
  [9, [weather]],
  [0, []],
  [0, [weather, purchase]],
  [0, [{ ...places, places: [] }]],
  [0, [{ ...places, layout: 'carousel' }]],
])('the message stays prose (%#)', (start, cards) =>
  expect(cardSegmentsOf(messageOf('- a', start, cards))).toBeUndefined(),
);

test('a row becomes a card only if its cards can be read', () => {
  const classOf = (card: ResultCard) => {
    const entry: TranscriptEntry = {
      id: 'a',
      kind: 'send-message',
      message: { type: 'text', ...messageOf('- a', 0, [card]) },
    };
    return classifySendMessageRow(entry, () => false);
  };
  expect([classOf(weather), classOf({ ...dining, restaurants: [] })]).toEqual(['card', null]);
});

test.each<[ResultCard, string]>([
  [{ ...shopping, sentAtMs: 5 }, '5/1/0'],
  [zell, 'profile/robin/false'],
  [dining, 'restaurant-1/1'],
])('the key of $kind', (card, key) => expect(cardIdentityKey(card)).toBe(key));

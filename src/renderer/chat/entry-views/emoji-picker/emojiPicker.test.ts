import { expect, test } from 'vitest';
import { buildEmojiCatalog, searchEmojis } from './emojiCatalog.ts';
import { loadEmojiData } from './emojiData.ts';
import { emojiGridKeyStep, emojiGridRowsOf } from './emojiGrid.ts';

const catalog = buildEmojiCatalog(await loadEmojiData('de'));
const all = catalog.categories.flatMap(({ emojis }) => emojis);
const found = (query: string, ranking?: string[]) =>
  searchEmojis(catalog, query, 500, ranking).map(({ native }) => native);

test('the catalog has translated groups, skin tones after their base, and no bare modifiers', () => {
  expect(catalog.categories.map(({ label }) => label)).toContain('Tiere & Natur');
  const natives = all.map(({ native }) => native);
  expect(natives[natives.indexOf('👍') + 1]).toBe('👍🏻');
  expect(natives).not.toContain('🏻');
  expect(natives).not.toContain('🇦');
  expect(catalog.byName.get('heart')?.native).toBe('❤️');
});

test('starts of words come before matches inside one, and the ranking orders both', () => {
  expect(found('cat').indexOf('😺')).toBeLessThan(found('cat').indexOf('🪪'));
  expect(found(' CAT ', ['identification_card', 'cat2', 'cat', 'cat2']).slice(0, 2)).toEqual(['🐈', '🐱']);
  expect(found('  ', ['tada'])[0]).toBe('🎉');
});

const section = (id: string, count: number) => ({ id, label: id, emojis: all.slice(0, count) });
const grid = emojiGridRowsOf([section('a', 10), section('empty', 0), section('b', 3)], 8);

test.each([
  [5, 'ArrowDown', 'ltr', 9],
  [9, 'ArrowDown', 'ltr', 11],
  [11, 'ArrowDown', 'ltr', 11],
  [3, 'ArrowUp', 'ltr', 3],
  [3, 'ArrowRight', 'rtl', 2],
  [99, 'ArrowRight', 'ltr', 12],
  [3, 'End', 'ltr', 12],
  [3, 'a', 'ltr', null],
] as const)('from cell %i, %s (%s) leads to %s', (from, key, direction, to) => {
  expect(emojiGridKeyStep(grid, from, key, direction)).toBe(to);
});

import { expect, test } from 'vitest';
import { boundedEditDistance, isSpelledOut, peopleSearch, personSearchProfile } from './people.ts';
import { foldFields, highlightMatch, rankByQuery } from './textMatch.ts';

test.each([
  ['Hello world', 'wor', 'Hello [wor]ld'],
  ['banana', 'ban nan', '[banan]a'],
  ['Cafe\u0301 🎉 İzmir', 'café izm', '[Cafe\u0301] 🎉 [İzm]ir'],
  ['Straße, Irmak, Łódź', 'strasse ırm lodz', '[Straße], [Irm]ak, [Łódź]'],
  ['Hello', ' ', 'Hello'],
])('in "%s", "%s" is highlighted as %s', (text, query, marked) => {
  expect(
    highlightMatch(text, query)
      .map((run) => (run.isMatch ? `[${run.text}]` : run.text))
      .join(''),
  ).toBe(marked);
});

test('the whole name ranks first, then its start, a word’s start, a keyword, and the inside of a word', () => {
  const labels = ['Tomatoes', 'Other', 'Door mat', 'Mateo', 'Mat', 'Nothing'];
  const rank = (query: string) =>
    rankByQuery(labels, query, (label) =>
      foldFields({ label, keywords: label === 'Other' ? ['maths'] : [] }),
    );
  expect(rank('mat')).toEqual(['Mat', 'Mateo', 'Door mat', 'Other', 'Tomatoes']);
  expect(rank('mat door')).toEqual(['Door mat']);
  expect(rank('?')).toEqual([]);
});

test.each([
  ['maira', 'maria', 1],
  ['ada', 'ida', null],
  ['marg', 'margaret', null],
  ['margr', 'margaret', 1],
  ['jonathan', 'jon', null],
])('from %s to %s the distance is %s', (query, candidate, distance) => {
  expect(boundedEditDistance(query, candidate)).toBe(distance);
});

test('a person without a name is named after their email, and a repeated word keeps its first weight', () => {
  const { name, initials, words } = personSearchProfile({ name: '', email: ' Ada.King@king.org ' }, 'en');
  expect([name, initials]).toEqual(['ada king', 'ak']);
  expect(words.map(({ word, weight }) => [word, weight === 1])).toEqual([
    ['ada', true],
    ['king', true],
    ['org', false],
  ]);
});

test.each([
  ['king', ['Ada King', 'Maria Lund']],
  ['maira', ['Maria Lund']],
  ['ak', ['Ada King']],
  ['ada lund', []],
])('searching people for “%s” finds %j', (query, found) => {
  const people = [
    { name: 'Maria Lund', email: 'm@king.org' },
    { name: 'Ada King', email: 'ada@mill.org' },
  ];
  expect(peopleSearch(people, query, 'en', (person) => person).map(({ name }) => name)).toEqual(found);
});

test.each([
  ['lin', true, false],
  ['tomas li', true, false],
  ['in', false, false],
  ['tomsa', false, false],
  ['harbour', false, false],
  ['tomas@harbour.ex', true, false],
  ['tom@harbour.example', false, false],
  ['lind@harbour.example', false, false],
  ['@harbour', false, false],
  ['Harbour Print', false, true],
  ['?', false, false],
])('typing “%s” and Enter adds the person: %s, the team: %s', (query, person, team) => {
  const tomas = { name: 'Tomas Lind', email: 'tomas@harbour.example' };
  const found = [tomas, { name: 'Harbour Print' }].map((one) => isSpelledOut(one, query, 'en'));
  expect(found).toEqual([person, team]);
});

test.each([
  ['小明', '王小明', true],
  ['민수', '김민수', true],
  ['민', '김지민', false],
])('typing “%s” and Enter adds %s: %s', (query, name, isLetIn) => {
  expect(isSpelledOut({ name, email: '' }, query, 'en')).toBe(isLetIn);
});

import { expect, test } from 'vitest';
import { type Arrivals, type ListState, nextArrivals } from './arrivals.ts';

type Update = [ids: string, state?: Partial<ListState>, scope?: string];

test.each<[string, Update[], string]>([
  ['a list that settles', [['', { isSettled: false }], ['ab']], ''],
  ['new rows, until they leave', [['a'], ['ba'], ['cba'], ['ca']], 'c'],
  ['a row that came unseen', [['a'], ['ba', { isVisible: false }], ['cba']], 'c'],
  ['an older page', [['b'], ['abc', { placement: 'start' }]], 'a'],
  ['a list with nothing in common', [['a'], ['bc']], ''],
  ['another Bot’s list', [['a'], ['ab', {}, 'other']], ''],
])('from %s, the rows “$2” enter', (_, updates, entering) => {
  let record: Arrivals | null = null;
  for (const [ids, state, scope = ''] of updates)
    record = nextArrivals(
      record,
      ids.split(''),
      { isSettled: true, isVisible: true, placement: 'anywhere', ...state },
      scope,
    );
  expect([...record!.entering].join('')).toBe(entering);
});

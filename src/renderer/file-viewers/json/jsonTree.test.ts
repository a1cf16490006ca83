import { expect, test } from 'vitest';
import { type FileJson, flattenJsonTree } from './flatten.ts';
import { parseJson } from './parseJson.ts';
import { valueTextOf } from './rowTexts.ts';
import { buildJsonSlots, type JsonSlot } from './slots.ts';

const nothing: ReadonlyMap<string, never> = new Map<string, never>();
const plain = { expanded: nothing, childLimits: nothing };

const rowsOf = (value: FileJson, state: Partial<Parameters<typeof flattenJsonTree>[1]> = {}, depth = 9) =>
  flattenJsonTree(value, { ...plain, ...state }, depth);

const namesOf = (...args: Parameters<typeof rowsOf>) =>
  rowsOf(...args).map((row) => (row.kind === 'more' ? `+${row.hiddenCount}` : `${row.id} ${row.name}`));

test('a JSON tree shows the unfolded containers, each up to its limit of rows', () => {
  const tree = { a: [1, [2]], b: {}, ['__proto__x']: null };
  expect(namesOf(tree, {}, 1)).toEqual(['0 null', '0.0 a', '0.1 b', '0.2 __proto__x']);
  expect(namesOf(tree, { expanded: new Map([['0.0', true]]) }, 1)).toEqual([
    '0 null',
    '0.0 a',
    '0.0.0 0',
    '0.0.1 1',
    '0.1 b',
    '0.2 __proto__x',
  ]);
  expect(namesOf(tree, { expanded: new Map([['0', false]]) })).toEqual(['0 null']);
  const list = [[1, 2], 3, 4, 5];
  expect(namesOf(list, { childLimits: new Map([['0', 1]]) })).toEqual([
    '0 null',
    '0.0 0',
    '0.0.0 0',
    '0.0.1 1',
    '+3',
  ]);
});

test('a tree can be shown even if it is nested 20,000 levels deep', () => {
  const depth = 20_000;
  const rows = rowsOf(parseJson('['.repeat(depth) + ']'.repeat(depth)), {}, Infinity);
  expect(rows).toHaveLength(depth);
});

const drawingOf = (slots: readonly JsonSlot[]): unknown[] =>
  slots.map((slot) =>
    slot.kind === 'row'
      ? slot.row.id
      : slot.kind === 'gap'
        ? `${slot.id} +${slot.layoutUnits}`
        : { [slot.id]: drawingOf(slot.slots) },
  );

const draw = (value: FileJson, rendered: readonly string[]) => {
  const rows = rowsOf(value);
  const indexes = rendered.map((id) => rows.findIndex((row) => row.id === id));
  return drawingOf(
    buildJsonSlots(
      rows,
      indexes,
      rows.map(() => 1),
    ),
  );
};

test('a drawn row keeps the groups of its undrawn parents, and gaps fill the space of other rows', () => {
  const deep = [0, { a: 0, b: { c: [0, 0, 0, 0] } }, 0, 0];
  expect(draw(deep, ['0', '0.1.1.0.2'])).toEqual([
    '0',
    {
      '0': [
        '0.0 +2',
        { '0.1': ['0.1.0 +2', { '0.1.1': ['0.1.1.0 +1', { '0.1.1.0': ['0.1.1.0.0 +2', '0.1.1.0.2'] }] }] },
        '0.1.1.0.3 +3',
      ],
    },
  ]);
});

test.each([
  ['nothing', [], ['0 +8']],
  ['every row', ['0', '0.0', '0.0.0', '0.0.1', '0.1', '0.2', '0.2.0', '0.3'], null],
  [
    'two rows with the end of a container between them',
    ['0.0.0', '0.3'],
    ['0 +1', { '0': ['0.0 +1', { '0.0': ['0.0.0'] }, '0.0.1 +4', '0.3'] }],
  ],
])('drawing %s accounts for every row', (_, rendered, drawing) => {
  const drawn = draw([[1, 2], 3, [4], 5], rendered);
  if (drawing) expect(drawn).toEqual(drawing);
  else expect(JSON.stringify(drawn)).not.toContain('+');
});

test('numbers keep the digits of their file', () => {
  const written = ['1234567890123456789', '1e400', '1.50', '-0', '7'];
  const rows = rowsOf(parseJson(`[${written.join()}]`)).slice(1);
  expect(rows.map((row) => valueTextOf(row, String))).toEqual(written);
});

import { expect, test } from 'vitest';
import type { ReplySchema } from '../../contracts/coordinator/replySchema.ts';
import { describeMismatch } from './replyCheck.ts';

const kinds: ReplySchema = {
  anyOf: [
    { type: 'object', required: ['at'], properties: { kind: { const: 'shown' }, at: { type: 'number' } } },
    { type: 'object', properties: { kind: { const: 'gone' } } },
  ],
};
const withPlain: ReplySchema = { anyOf: [kinds, { type: 'object', required: ['name'] }, { type: 'null' }] };

const cases: [schema: ReplySchema, value: unknown, mismatch: string | undefined][] = [
  [kinds, { kind: 'shown', at: 1 }, undefined],
  [kinds, { kind: 'shown', at: '1' }, 'at: type number'],
  [kinds, { kind: 'shown' }, 'required at'],
  [kinds, 'shown', 'type object'],
  [kinds, {}, 'required kind'],
  // A kind that only a newer gateway knows.
  [kinds, { kind: 'hidden' }, undefined],
  [kinds, { kind: 4 }, 'kind: type string'],
  [withPlain, null, undefined],
  [withPlain, { name: 'a' }, undefined],
  [withPlain, {}, 'required name'],
  [{ type: 'array', items: { type: 'string' } }, ['a', 1], '1: type string'],
];
test.each(cases)('by the schema %j, the mismatch of %j', (schema, value, mismatch) => {
  expect(describeMismatch(schema, value)).toBe(mismatch);
});

test('an exact check refuses newer kinds', () => {
  expect(describeMismatch(kinds, { kind: 'hidden' }, { exact: true })).toBe('anyOf');
});

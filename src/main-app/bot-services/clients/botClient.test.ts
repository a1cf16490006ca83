import { Code, ConnectError } from '@connectrpc/connect';
import { expect, test } from 'vitest';
import { readEnum, requireField } from './botClient.ts';
import { connectErrorDetail } from './connectErrorDetail.ts';

const source = { procedure: 'PublishOrvoBotAgent', field: 'outcome' };
const table = new Map([[1, 'published']]);

test.each([
  ['strict', {}, 0, 'PublishOrvoBotAgent returned no outcome'],
  ['strict', {}, 9, 'PublishOrvoBotAgent returned unknown outcome 9'],
  ['mixed', { unknown: 'unknown' }, 0, 'PublishOrvoBotAgent returned no outcome'],
])('a %s reading with the fallbacks %j refuses %i', (_, otherwise, wire, text) => {
  expect(() => readEnum(source, wire, table, otherwise)).toThrow(text);
});

test('a reading with all fallbacks accepts any value, and an empty text counts as missing', () => {
  const otherwise = { unspecified: 'none', unknown: 'unknown' };
  expect([0, 1, 9].map((wire) => readEnum(source, wire, table, otherwise))).toEqual([
    'none',
    'published',
    'unknown',
  ]);
  expect(() => requireField('PutOrvoBotSecret', 'secret', '')).toThrow('PutOrvoBotSecret returned no secret');
  expect(requireField('CountOrvoBots', 'count', 0)).toBe(0);
});

test.each([
  [[{ debug: null }, { debug: { details: { detail: ' Ask your admin. ' } } }], 'raw', 'Ask your admin.'],
  [[{ debug: { details: { detail: ' ' } } }], ' raw ', 'raw'],
  [[], 'Error', undefined],
])('the text shown to the user for the details %j and the message "%s"', (details, message, text) => {
  const error = new ConnectError(message, Code.FailedPrecondition);
  Object.assign(error, { details });
  expect(connectErrorDetail(error)).toBe(text);
});

import { expect, test } from 'vitest';
import { parseAgentId } from './agentId.ts';
import { agentStoreReferences, parseAgentStoreId } from './agentStores.ts';
import { parseCanvasId } from './canvasId.ts';
import { parseSlackThreadRef, slackThreadUrl } from '../connectors/slackThread.ts';
import { shortAgentId } from '../../validate/shortAgentId.ts';

const uuid = '0a1b2c3d-0000-7000-B000-00000000000f';

test.each([
  ['ada-1', true],
  ['ada lovelace', true],
  [' ada', false],
  ['a/b', false],
  ['a\\b', false],
  ['a\0', false],
  ['..', false],
  ['', false],
  [7, false],
])('%j is a valid Bot id: %s', (value, isId) => {
  expect(parseAgentId(value)).toBe(isId ? value : null);
  expect(shortAgentId.check(value, []).ok).toBe(isId);
});

test('a short id of a Bot has at most 64 characters', () => {
  const lengths = [64, 65].map((length) => shortAgentId.check('a'.repeat(length), []).ok);
  expect(lengths).toEqual([true, false]);
});

test.each([
  [`store-${uuid}`, true],
  [`store-${'a_-4'.repeat(6)}`, true],
  [`store-${uuid.replace('-7', '-6')}`, false],
  [`store-${'a'.repeat(23)}`, false],
  [uuid, false],
])('%s is a valid store id: %s', (value, isId) => {
  expect(parseAgentStoreId(value)).toBe(isId ? value : undefined);
});

test('different spellings of a canvas id are read as one', () => {
  expect(parseCanvasId(` ${uuid} `)).toEqual({ ok: true, value: uuid.toLowerCase() });
  for (const text of ['', '../secrets', 'a/b', 'a b']) expect(parseCanvasId(text)).toEqual({ ok: false });
});

test('a mention of a stored file names its path', () => {
  const text = 'See @agentstore(/mivren/stores/user/files/plan.md) and @agentstore(/etc/passwd).';
  expect([...text.matchAll(agentStoreReferences())].map((found) => found[1])).toEqual([
    '/mivren/stores/user/files/plan.md',
  ]);
});

test('a Slack thread is read whole or not at all', () => {
  const thread = { team: 'T0AB', channel: 'C012', threadTs: '1700000000.0001' };
  expect(parseSlackThreadRef(thread)).toEqual(thread);
  expect(slackThreadUrl(thread)).toMatch(/\/client\/T0AB\/C012\/thread\/C012-1700000000\.0001$/);
  for (const change of [{ team: 't0AB' }, { channel: 'U012' }, { threadTs: undefined }])
    expect(parseSlackThreadRef({ ...thread, ...change })).toBeUndefined();
});

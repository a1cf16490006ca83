import { expect, test } from 'vitest';
import { rpcUnknown } from '../../../foundation/validate/rpcValidator.ts';
import { declareEntrypoint } from './declareEntrypoint.ts';
import { buildEntrypointCatalog } from './entrypointCatalog.ts';
import { parseLocationText } from './locationText.ts';
import { filesOf } from './testing/navigationOf.ts';

const chat = declareEntrypoint({ params: rpcUnknown() });
const help = declareEntrypoint();
const catalog = buildEntrypointCatalog(
  filesOf({ 'chat/views/workspace': chat, 'help/views/overlay/first-steps': help }),
);
const padded = (length: number) => `workspace:chat?"${'x'.repeat(length - 17)}"`;

test.each([
  [7, 'not-a-string'],
  ['', 'empty'],
  [padded(4097), 'over-length'],
  ['workspace', 'grammar'],
  ['workspace?a:b', 'grammar'],
  ['workspace:', 'grammar'],
  [':chat', 'grammar'],
  ['Workspace:chat', 'grammar'],
  ['sidebar:chat', 'surface'],
  ['constructor:chat', 'surface'],
  ['workspace:constructor', 'entrypoint'],
  ['overlay:chat', 'entrypoint'],
  ['overlay:help/first-steps?{}', 'params-undeclared'],
  ['workspace:chat?', 'params-json'],
  ['workspace:chat?{a:1}', 'params-json'],
])('the location %s is refused as %s', (text, reason) => {
  expect(parseLocationText(catalog, text)).toEqual({ ok: false, reason });
});

test('a location text is parsed back into the link it came from', () => {
  expect(parseLocationText(catalog, padded(4096)).ok).toBe(true);
  const link = chat.link({ q: 'what?', a: [1, undefined] });
  const parsed = parseLocationText(catalog, 'workspace:chat?{ "q": "what?", "a": [1, null] }');
  expect(parsed).toEqual({ ok: true, link, text: chat.uri({ a: [1, null], q: 'what?' }) });
  expect(parsed.ok && chat.is(parsed.link) && !help.is(parsed.link)).toBe(true);
  expect(() => chat.uri('x'.repeat(5000))).toThrow('too long');
  expect(() => declareEntrypoint().link()).toThrow('in no catalog');
});

import { expect, test } from 'vitest';
import { coerceMcpEnvValue, type JsonSchemaTypeName } from './coerceValue.ts';
import { mcpToolRenameRules, type ServerToolRules } from './renamedTools.ts';
import { isSameSiteOAuthEndpoint } from './sameSiteEndpoint.ts';
import { toggleToolInServerRules, withOldNamesCleared } from './toggleTool.ts';

test.each([
  ['http://auth.tail12.ts.net/login', 'http://notes.tail12.ts.net/mcp', true],
  ['http://auth.tail99.ts.net/login', 'http://notes.tail12.ts.net/mcp', false],
  ['http://nas/login', 'http://10.0.0.4/mcp', true],
  ['http://auth.tail12.ts.net/login', 'http://10.0.0.4/mcp', false],
  ['http://auth.example.com/login', 'http://auth.example.com/mcp', false],
  ['http://localhost/login', 'http://10.0.0.4/mcp', false],
  ['http://ada@nas/login', 'http://nas/mcp', false],
  ['https://nas/login', 'http://nas/mcp', false],
  ['nas', 'http://nas/mcp', false],
])('a sign-in at %s for %s: %s', (endpoint, server, isAllowed) => {
  expect(isSameSiteOAuthEndpoint(endpoint, server)).toBe(isAllowed);
});

test.each<[JsonSchemaTypeName[], string, unknown]>([
  [['string', 'number'], '5', '5'],
  [['null', 'boolean'], 'null', null],
  [['boolean'], 'true', true],
  [['integer'], '5', 5],
  [['integer'], '5.5', '5.5'],
  [['integer', 'number'], '5.5', 5.5],
  [['number'], '0x10', '0x10'],
  [['object'], '[1]', '[1]'],
  [['array'], '[1]', [1]],
  [['object', 'array'], '{"a":', '{"a":'],
])('as %s, %s becomes %j', (types, text, value) => {
  expect(coerceMcpEnvValue(new Set(types), text, (inner) => inner)).toEqual(value);
});

test('one tool is switched, and its neighbours stay as they are', () => {
  const toggle = (toolName: string, rules: ServerToolRules, server: keyof typeof mcpToolRenameRules) =>
    toggleToolInServerRules({
      ...rules,
      toolName,
      renamed: mcpToolRenameRules[server],
      stampsReachedToolRules: true,
    });
  const tools = { other: 'blocked' } as const;
  const off = toggle('search', { disabled: [], tools }, 'google-drive');
  expect(off).toEqual({ disabled: ['search'], tools });
  expect(off.tools).toBe(tools);
  expect(toggle('search', off, 'google-drive')).toEqual({ disabled: [], tools });

  expect(toggle('search', { disabled: ['search_files', 'x'] }, 'google-drive')).toEqual({ disabled: ['x'] });
  // One old tool has become two, and only one of them is wanted back.
  expect(toggle('read_slide', { disabled: ['read_slide_page'] }, 'google-slides')).toEqual({
    disabled: ['read_slide_layout'],
  });
  const server = { renamed: mcpToolRenameRules['google-slides'], stampsReachedToolRules: true };
  expect(
    withOldNamesCleared({ read_slide: 'always_allow' }, { disabled: ['read_slide_page'] }, server),
  ).toEqual({ read_slide: 'always_allow', read_slide_page: 'auto_review', read_slide_layout: 'blocked' });
});

import { expect, test } from 'vitest';
import type { ToolPermissionLevel } from '../../../foundation/model/connectors/toolPermissions.ts';
import { coerceMcpEnvValue, type JsonSchemaTypeName } from './coerceValue.ts';
import { levelOfTool, mcpToolRenameRules, oldNamesOf, type ServerToolRules } from './renamedTools.ts';
import { toggleToolInServerRules, withOldNamesCleared } from './toggleTool.ts';

type Levels = Readonly<Record<string, ToolPermissionLevel>>;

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

test('switching one tool leaves the others as they are', () => {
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
});

test.each<[string, ServerToolRules, Levels, Partial<Levels>]>([
  [
    'one of two that were blocked together',
    { disabled: ['read_slide_page'] },
    { read_slide_layout: 'always_allow' },
    { read_slide_layout: 'always_allow', read_slide: 'blocked' },
  ],
  [
    'both at once',
    { disabled: ['read_slide_page'] },
    { read_slide: 'always_allow', read_slide_layout: 'blocked' },
    { read_slide: 'always_allow', read_slide_layout: 'blocked' },
  ],
  [
    'a freer level than the old name has',
    { disabled: [], tools: { read_slide_page: 'needs_approval' } },
    { read_slide: 'always_allow' },
    { read_slide: 'always_allow', read_slide_layout: 'needs_approval' },
  ],
  [
    'no level of its own',
    { disabled: [], tools: { read_slide_page: 'always_allow' } },
    { read_slide: 'auto_review' },
    { read_slide: undefined, read_slide_layout: 'always_allow' },
  ],
  [
    'a stricter level than the old name has',
    { disabled: [], tools: { read_slide_page: 'needs_approval' } },
    { read_slide: 'blocked' },
    { read_slide: 'blocked', read_slide_layout: 'needs_approval' },
  ],
])('a choice applies to its own tool only: %s', (_, rules, change, expected) => {
  const renamed = mcpToolRenameRules['google-slides'];
  const sent = Object.entries(withOldNamesCleared(change, rules, renamed));
  // As the backend stores it.
  const changed = new Set(sent.map(([name]) => name));
  const kept = Object.entries(rules.tools ?? {}).filter(([name]) => !changed.has(name));
  const after = {
    disabled: [
      ...rules.disabled.filter((name) => !changed.has(name)),
      ...sent.flatMap(([name, level]) => (level === 'blocked' ? [name] : [])),
    ],
    tools: Object.fromEntries([...kept, ...sent.filter(([, level]) => level !== 'auto_review')]),
  };
  for (const [name, level] of Object.entries(expected))
    expect([name, levelOfTool([name, ...oldNamesOf(name, renamed)], after)]).toEqual([name, level]);
});

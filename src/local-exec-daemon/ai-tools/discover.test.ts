import { join } from 'node:path';
import { expect, test } from 'vitest';
import { scratchFolder } from '../files/testing/scratchFolder.ts';
import { discoverAiTool } from './discover.ts';

test('reads Claude Code from its configured folder, without the settings of its MCP servers', async () => {
  const homeDir = scratchFolder({
    '.claude.json': '{"mcpServers":{"at home":{}}}',
    'own/.claude.json':
      '{"mcpServers":{"db":{"env":{"KEY":"secret"}}},"projects":{"/a":{"mcpServers":{"db":{},"web":{}}},"/b":null}}',
    'own/plugins/installed_plugins.json': '{"plugins":{"lint\\n@shop":[]}}',
    'own/skills/review/SKILL.md': '',
    'own/skills/other/notes.md': '',
    'own/commands/git/push.md': '',
    'own/commands/git/deep/no.md': '',
    'own/projects/a/1.jsonl': '',
    'own/projects/a/deep/2.jsonl': '',
    'own/history.jsonl': '{"display":"first","timestamp":5}\n{broken\n{"timestamp":6}\n',
  });
  expect(
    await discoverAiTool('claude_code', { homeDir, configDirs: { claudeConfigDir: join(homeDir, 'own') } }),
  ).toEqual({
    source: 'claude_code',
    isSetUp: true,
    items: [
      { kind: 'mcp_server', title: 'db' },
      { kind: 'mcp_server', title: 'web' },
      { kind: 'plugin', title: 'lint @shop' },
      { kind: 'skill', title: 'review' },
      { kind: 'command', title: 'git:push' },
    ],
    sessions: { count: 1, lastActiveAtMs: expect.any(Number) },
    history: [{ text: 'first', atMs: 5 }],
  });
  const atHome = { homeDir, configDirs: { claudeConfigDir: 'own' } };
  expect(await discoverAiTool('claude_code', atHome)).toMatchObject({ items: [{ title: 'at home' }] });
  expect(await discoverAiTool('codex', atHome)).toEqual({ source: 'codex', isSetUp: false });
});

test('reads Codex without taking a sub-table’s keys for its server’s', async () => {
  const homeDir = scratchFolder({
    '.codex/config.toml': [
      '[mcp_servers.local]',
      '[mcp_servers.local.env]',
      'url = "secret"',
      '[mcp_servers.ghost.env]',
      '[mcp_servers."my.docs"] # note',
      'url = "https://example.com"',
      '[mcp_servers.events]',
      'transport = "sse"',
      '[profile]',
      'url = "x"',
    ].join('\r\n'),
    '.codex/prompts/plan.md': '',
    '.codex/prompts/old/no.md': '',
    '.codex/sessions/2026/01/02/a.jsonl': '',
    '.codex/sessions/2026/01/02/deep/b.jsonl': '',
    '.codex/history.jsonl': '{"text":"hi","ts":2}\n{"text":"untimed"}',
  });
  expect(await discoverAiTool('codex', { homeDir, configDirs: {} })).toMatchObject({
    items: [
      { title: 'local', excerpt: 'unknown' },
      { title: 'my.docs', excerpt: 'http' },
      { title: 'events', excerpt: 'sse' },
      { kind: 'command', title: 'plan' },
    ],
    sessions: { count: 1 },
    history: [{ text: 'hi', atMs: 2000 }, { text: 'untimed' }],
  });
});

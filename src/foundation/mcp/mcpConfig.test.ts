import { expect, test } from 'vitest';
import { isCommandServer, parseMcpConfig } from './mcpConfig.ts';
import { validateMcpServerName } from './serverName.ts';
import { isAllowedMcpServerUrl } from './serverUrl.ts';

test('server names are trimmed, and invalid ones are refused', () => {
  expect(validateMcpServerName(' My notes ')).toBe('My notes');
  for (const [name, reason] of [
    ['  ', 'MCP server name is required.'],
    ['__proto__', 'MCP server name "__proto__" is reserved.'],
    ['a/b', 'slashes'],
    ['a\\b', 'slashes'],
    ['a--b', 'cannot include "--"'],
  ] as const)
    expect(() => validateMcpServerName(name)).toThrow(reason);
});

test('a server address must be secure or local, and already in its normal form', () => {
  const allowed = [
    'https://mcp.example/',
    'http://localhost:3000/mcp',
    'http://127.0.0.1:1/',
    'http://[::1]:1/',
  ];
  const refused = [
    '',
    'mcp.example',
    'HTTPS://mcp.example/',
    'https://mcp.example',
    'http://mcp.example/',
    'https://ada@mcp.example/',
    'https://mcp.example/ x',
    'javascript:alert(1)',
    'file:///etc/passwd',
    `https://mcp.example/${'x'.repeat(3000)}`,
  ];
  expect(allowed.filter((url) => !isAllowedMcpServerUrl(url))).toEqual([]);
  expect(refused.filter(isAllowedMcpServerUrl)).toEqual([]);
});

test('an MCP server has the kind of the first form that its entry fits', () => {
  const parse = (server: object) =>
    parseMcpConfig(JSON.stringify({ mcpServers: { server } }))?.mcpServers.server;
  const kindOf = (server: object) => {
    const config = parse(server);
    return config && (isCommandServer(config) ? 'command' : 'remote');
  };
  expect(kindOf({ command: 'notes', url: 'https://mcp.example/' })).toBe('command');
  expect(kindOf({ type: 'sse', url: 'https://mcp.example/' })).toBe('remote');
  expect(kindOf({ type: 'sse', command: 'notes' })).toBeUndefined();
  expect(parse({ command: 'notes', startupTimeoutSec: 0 })).toEqual({ command: 'notes' });

  const withBundle = (caBundle: string) => parse({ url: 'https://mcp.example/', tls: { caBundle } });
  expect(withBundle(` ${'x'.repeat(131_072)} `)).toBeDefined();
  expect(withBundle('x'.repeat(131_073))).toBeUndefined();
  expect(withBundle('   ')).toBeUndefined();
  expect(parseMcpConfig('{"mcpServers":{},"more":1}')).toBeNull();
});

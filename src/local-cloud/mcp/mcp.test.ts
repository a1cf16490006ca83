import { afterAll, expect, test, vi } from 'vitest';
import { ConnectorsMethods } from '../../proto/duzaziru/v1/connectors_pb.js';
import { startLocalCloud } from '../startLocalCloud.ts';
import { openTestApp } from '../testing/testApp.ts';
import { JsonSchemaValidatorCache } from './schemaValidators.ts';

const cloud = await startLocalCloud();
afterAll(() => cloud.stop());
const app = await openTestApp(cloud);
const connectors = app.client('DashboardService', ConnectorsMethods);
const at = (road: string) => `${cloud.addresses.backend}/mcp/${road}`;

const configure = async (mcpServers: Record<string, object>) => {
  const { serverMetadataByName } = await connectors.getMcpConfig({});
  await connectors.setMcpConfig({
    configJson: JSON.stringify({ mcpServers }),
    serverIdsByName: Object.fromEntries(
      Object.entries(serverMetadataByName).map(([name, { serverId }]) => [name, serverId]),
    ),
  });
  const { servers } = await connectors.getAvailableMcpServers({});
  return (name: string) => servers.find((server) => server.name === name)?.serverIdentifier ?? '';
};

test('each MCP transport leads to a real session', async () => {
  const identifierOf = await configure({
    open: { url: at('open') },
    events: { type: 'sse', url: at('events') },
    locked: { url: at('locked') },
    outside: { url: 'https://mcp.example/' },
    command: { command: 'sample-mcp-server' },
    missing: { command: 'sh', args: ['-c', 'touch /tmp/never'] },
  });
  const remote = ['open', 'events', 'locked', 'outside'].map(identifierOf);
  const { servers } = await connectors.listTambMcpTools({ serverIdentifiers: remote });
  expect(servers.map(({ status, tools }) => [status, tools.length > 0])).toEqual([
    ['connected', true],
    ['connected', true],
    ['needsAuth', false],
    ['error', false],
  ]);
  for (const name of ['open', 'events']) {
    const { result } = await connectors.executeTambMcpTool({
      serverIdentifier: identifierOf(name),
      toolName: 'add',
      args: { a: 2, b: 3 },
    });
    expect(result).toMatchObject({ value: { content: [{ content: { value: { text: '5' } } }] } });
  }

  const [command, missing] = ['command', 'missing'].map(identifierOf);
  const mcpServers = { [`${command}`]: { command: 'sample-mcp-server' }, [`${missing}`]: { command: 'sh' } };
  await app.command('refreshMcp', { mcpConfigJson: JSON.stringify({ mcpServers }) });
  expect(await app.command('listBoxMcpServers')).toMatchObject({
    servers: [
      { serverIdentifier: command, status: 'connected' },
      { serverIdentifier: missing, status: 'error', statusDetail: 'spawn sh ENOENT' },
    ],
  });
  const call = { serverIdentifier: command, toolName: 'add', args: { a: 2, b: 3 }, toolCallId: 'call' };
  expect(await app.command('executeMcpTool', call)).toEqual({
    success: { content: [{ text: { text: '5' } }] },
  });
});

test('a user’s accounts at one server are listed separately', async () => {
  const identifierOf = await configure({ mail: { url: at('locked') } });
  const serverIdentifier = identifierOf('mail');
  for (const accountKey of ['default', 'work']) {
    const oauthRedirectUri = 'http://127.0.0.1:9/callback';
    const request = { serverIdentifiers: [serverIdentifier], accountKey, oauthRedirectUri };
    const [status] = (await connectors.checkHttpMcpStatus(request)).statuses;
    const answer = await fetch(`${status?.authUrl}&approve=1`, { redirect: 'manual' });
    const back = new URL(answer.headers.get('location') ?? '').searchParams;
    const outcome = { case: 'code', value: back.get('code') ?? '' } as const;
    await connectors.completeMcpOAuth({ stateId: back.get('state') ?? '', outcome });
  }
  const { servers } = await connectors.listTambMcpTools({ serverIdentifiers: [serverIdentifier] });
  expect(servers).toMatchObject([
    {
      serverIdentifier: `${serverIdentifier}#default`,
      rowServerIdentifier: serverIdentifier,
      status: 'connected',
    },
    { serverIdentifier: `${serverIdentifier}#work`, status: 'connected' },
  ]);
});

test('a redacted secret is restored only for the server it belongs to', async () => {
  await configure({ notes: { url: at('open'), headers: { key: 'abc' } } });
  const { configJson } = await connectors.getMcpConfig({ redactSecrets: true });
  expect(configJson).not.toContain('abc');
  const { notes } = JSON.parse(configJson).mcpServers;
  await configure({ notes });
  expect((await connectors.getMcpConfig({})).configJson).toContain('abc');
  await expect(configure({ notes: { ...notes, url: 'http://127.0.0.1:9/' } })).rejects.toThrow(
    'hidden value',
  );
});

test('each schema is compiled once, and a full compiler is replaced by a new one', () => {
  const getValidator = vi.fn(
    () => () => ({ valid: true, data: {} as never, errorMessage: undefined }) as const,
  );
  const createCompiler = vi.fn(() => ({ getValidator }));
  const cache = new JsonSchemaValidatorCache({ maxSchemasPerCompiler: 2, createCompiler });
  const check = (title: string) => cache.getValidator({ title })({});
  check('one');
  check('one');
  check('two');
  expect([getValidator.mock.calls.length, cache.compiledSchemaCount]).toEqual([2, 2]);
  check('three');
  expect([createCompiler.mock.calls.length, cache.compiledSchemaCount]).toEqual([2, 1]);
});

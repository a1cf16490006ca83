import { createClient, createRouterTransport } from '@connectrpc/connect';
import { expect, test } from 'vitest';
import { ConnectorsService } from '../backendMcpExec.ts';
import { createDefinitionSource } from './definitionSource.ts';

test('servers keep their variables when another one has a form that this build doesn’t know', async () => {
  const own = { command: 'bench', env: { KEY: 'abc' } };
  const mcpServers = { Odd: { type: 'streamable-http', url: 'https://odd.example/' }, Bench: own };
  const transport = createRouterTransport(({ service }) =>
    service(ConnectorsService, {
      getMcpConfig: () => ({
        configJson: JSON.stringify({ mcpServers }),
        serverMetadataByName: { Odd: { serverId: 41 }, Bench: { serverId: 42 } },
      }),
    }),
  );
  const rowOf = (id: string) => ({
    id,
    name: id,
    serverIdentifier: `user-${id}`,
    isTeamServer: false,
    disabledByTeamAdminPolicy: false,
    config: { command: 'bench' },
  });
  const known = { servers: ['41', '42', '43'].map(rowOf) };
  const source = createDefinitionSource(
    { access: {} as never, createService: (service) => createClient(service, transport) },
    { last: () => known, read: async () => known },
  );
  // The odd server isn't started without its variables. The third belongs to a plugin.
  expect(await source.getPushedServerConfigs()).toEqual({
    'user-42': own,
    'user-43': { command: 'bench' },
  });
});

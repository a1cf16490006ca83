import { createClient, createRouterTransport } from '@connectrpc/connect';
import { expect, test } from 'vitest';
import { McpServedBy } from '../../../proto/duzaziru/v1/connectors_pb.js';
import { ConnectorsService } from '../backendMcpExec.ts';
import { createAccountServers } from './accountServers.ts';

test('servers that are off or have no identifier stay in the account’s list, but aren’t given to Bots', async () => {
  const server = { serverIdentifier: 'x', enabled: true, url: 'https://mcp.example.test' };
  const transport = createRouterTransport(({ service }) =>
    service(ConnectorsService, {
      getAvailableMcpServers: () => ({
        servers: [
          { ...server, name: 'on' },
          { ...server, name: 'off', enabled: false },
          { ...server, name: 'off by admin', enabled: false, disabledByTeamAdminPolicy: true },
          { ...server, name: 'nameless', serverIdentifier: '' },
          { ...server, name: 'own', servedBy: McpServedBy.ORVO, enabled: false },
        ],
      }),
    }),
  );
  const createService = (service: typeof ConnectorsService) => createClient(service, transport);
  const servers = createAccountServers({ access: {} as never, createService: createService as never });
  const namesOf = (rows: readonly { name: string }[]) => rows.map(({ name }) => name);
  expect(namesOf((await servers.read()).servers)).toEqual(['on', 'nameless', 'own', 'off', 'off by admin']);
  expect(namesOf(await servers.readOfBot('b'))).toEqual(['on']);
});

import { Code, ConnectError, createClient, createRouterTransport } from '@connectrpc/connect';
import { expect, onTestFinished, test } from 'vitest';
import {
  MCP_APP_CARD_UNAVAILABLE,
  MCP_APP_SAVED_PAGE_UNAVAILABLE,
} from '../../../../foundation/model/connectors/mcpApps.ts';
import { AttachmentsMethods } from '../../../../proto/duzaziru/v1/attachments_pb.js';
import { serviceOf } from '../../../../proto/serviceOf.ts';
import { openBackendBench } from '../../../accounts/backend/testing/backendBench.ts';
import { createMcpAppDocuments } from './mcpAppDocuments.ts';

test('an MCP app whose entry is gone is unavailable, and any other failure is passed on', async () => {
  const codes: Record<string, Code> = { gone: Code.NotFound, denied: Code.PermissionDenied };
  const refuse = (entryId: string) => {
    if (entryId in codes) throw new ConnectError('No', codes[entryId]);
  };
  const transport = createRouterTransport(({ service }) =>
    service(serviceOf('duzaziru.v1.OrvoBotService', AttachmentsMethods), {
      readOrvoBotMcpAppDocument({ entryId }) {
        refuse(entryId);
        const connectDomains = entryId === 'sound' ? ['https://a.example'] : '*';
        return { html: '<p>', metaJson: JSON.stringify({ ui: { csp: { connectDomains } } }) };
      },
      callOrvoBotMcpAppTool({ entryId, userActivated }) {
        refuse(entryId);
        return userActivated
          ? { outcome: { case: 'resultJson', value: '{}' }, usedActivation: true }
          : { outcome: { case: 'failure', value: { error: 'Click first', code: 'needs_activation' } } };
      },
    }),
  );
  const bench = await openBackendBench();
  onTestFinished(() => bench.close());
  const apps = createMcpAppDocuments({
    access: bench.access,
    createService: (service) => createClient(service, transport),
  });
  const read = (entryId: string) => apps.read({ agentId: 'bot', entryId, resourceUri: 'ui://app' });
  const call = (entryId: string, userActivated = false) =>
    apps.callTool({ agentId: 'bot', entryId, toolName: 'buy', argumentsJson: '{}', userActivated });

  const page = { resourceUri: 'ui://app', html: '<p>' };
  expect(await read('sound')).toEqual({
    document: { ...page, meta: { csp: { connectDomains: ['https://a.example'] } } },
  });
  expect(await read('malformed')).toEqual({ document: page });
  expect(await call('sound', true)).toEqual({ resultJson: '{}', usedActivation: true });
  expect(await call('sound')).toEqual({
    error: 'Click first',
    code: 'needs_activation',
    usedActivation: false,
  });
  for (const entryId of ['', 'gone']) {
    expect(await read(entryId)).toEqual({ error: MCP_APP_SAVED_PAGE_UNAVAILABLE });
    expect(await call(entryId)).toEqual({ error: MCP_APP_CARD_UNAVAILABLE });
  }
  await expect(read('denied')).rejects.toThrow('permission_denied');
});

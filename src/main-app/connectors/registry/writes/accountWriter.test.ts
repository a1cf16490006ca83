import { createClient, createRouterTransport } from '@connectrpc/connect';
import { expect, test, vi } from 'vitest';
import { PluginsMethods } from '../../../../proto/duzaziru/v1/plugins_pb.js';
import { serviceOf } from '../../../../proto/serviceOf.ts';
import { createMcpAccountWriter } from './accountWriter.ts';

test('plugins can be installed even where servers can’t be edited', async () => {
  const installUserPlugin = vi.fn(() => ({}));
  const transport = createRouterTransport(({ service }) =>
    service(serviceOf('duzaziru.v1.DashboardService', PluginsMethods), { installUserPlugin }),
  );
  const writer = createMcpAccountWriter({
    access: {} as never,
    createService: ((service: never) => createClient(service, transport)) as never,
    configEdits: 'refuse',
  });
  const edit = vi.fn(() => null);
  await expect(writer.editConfig(edit)).rejects.toMatchObject({ code: 'mcp-add/refused' });
  expect(edit).not.toHaveBeenCalled();
  await writer.installPlugin({ pluginId: '7', variables: {}, allowMissingSecrets: false });
  expect(installUserPlugin).toHaveBeenCalledOnce();
});

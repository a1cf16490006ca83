import { createClient, createRouterTransport } from '@connectrpc/connect';
import { expect, test } from 'vitest';
import { mapValues } from '../../../foundation/mapValues.ts';
import { UserSettingsService } from '../../bot-services/clients/runtimeSettings.ts';
import { createToolPermissions } from './toolPermissions.ts';

const blocking = (serverId: string, ...disabledTools: string[]) => ({ serverId, disabledTools });

/** What is blocked here after a change was made elsewhere. */
async function adopt(permissions: object, mcpSettings: object) {
  const transport = createRouterTransport(({ service }) =>
    service(UserSettingsService, {
      getOrvoBotMcpToolPermissions: () => permissions,
      getOrvoBotUserMcpSettings: () => mcpSettings,
      setOrvoBotMcpToolPermissions: () => ({}),
    }),
  );
  let disabled: Record<string, string[]> = { 42: ['delete_page'] };
  const rules = createToolPermissions({
    access: {} as never,
    createService: (service) => createClient(service, transport),
    account: { requireHere() {} } as never,
    settings: {
      getMcpDisabledToolsByServerId: () => disabled,
      setMcpDisabledToolsByServerId(next) {
        disabled = mapValues(next, (tools) => [...tools]);
      },
      getToolPermissions: () => undefined,
      setToolPermissions() {},
    },
    registry: { resolveDisplayServer: async () => null } as never,
    ruleGates: {} as never,
    pushToBox() {},
  });
  // An answer without rules doesn't say that there are none.
  await expect(rules.save({ serverId: '42', tools: { other: 'blocked' } })).rejects.toThrow('no server');
  await rules.adopt();
  return disabled;
}

test.each([
  [
    'that one record lacks',
    { servers: [] },
    { settings: { servers: [blocking('42', 'delete_page')] } },
    { 42: ['delete_page'] },
  ],
  [
    'of each record',
    { servers: [blocking('42', 'delete_page'), blocking('7', 'pay')] },
    { settings: { servers: [blocking('42', 'send')] } },
    { 7: ['pay'], 42: ['delete_page', 'send'] },
  ],
  ['that one record doesn’t speak of', { servers: [] }, {}, { 42: ['delete_page'] }],
  ['that nobody has allowed', { servers: [blocking('42')] }, {}, {}],
  ['that was allowed in both', { servers: [] }, { settings: {} }, {}],
])('a tool stays blocked %s', async (_, permissions, mcpSettings, expected) => {
  expect(await adopt(permissions, mcpSettings)).toEqual(expected);
});

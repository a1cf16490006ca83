import { Code, ConnectError } from '@connectrpc/connect';
import { expect, test, vi } from 'vitest';
import type { EffectivePlugin } from '../../../../contracts/host/connectors.ts';
import type { McpDisplayServer } from '../displayServer.ts';
import { createPluginBackfill } from './pluginBackfill.ts';

const rowOf = (pluginId: string, change: Partial<McpDisplayServer> = {}): McpDisplayServer => ({
  id: pluginId,
  name: pluginId,
  serverIdentifier: pluginId,
  isTeamServer: false,
  disabledByTeamAdminPolicy: false,
  pluginId,
  ...change,
});
const rows = [
  rowOf('1'),
  rowOf('2'),
  rowOf('2', { id: '21' }),
  rowOf('3', { isTeamServer: true }),
  rowOf('4', { managedByTeamPluginPolicy: true }),
  rowOf('5', { servedBy: 'orvo' }),
  rowOf('6'),
  rowOf('7', { disabledByUser: true }),
];

test.each([
  ['and never again', null, true],
  ['and again after an outage', new ConnectError('away', Code.Unavailable), false],
  ['though the marketplace has lost one', new ConnectError('gone', Code.NotFound), true],
])('connectors get their missing plugins once, %s', async (_, failure, isDone) => {
  let isBackfilled = false;
  const installPlugin = vi.fn(async ({ pluginId }: { pluginId: string }) => {
    if (failure && pluginId === '2') throw failure;
  });
  const onInstalled = vi.fn(async () => {});
  const start = () =>
    createPluginBackfill({
      account: { hasLeft: () => false },
      settings: {
        getMcpPluginsBackfilled: () => isBackfilled,
        setMcpPluginsBackfilled(next) {
          isBackfilled = next;
        },
      },
      writer: { installPlugin },
      readEffectivePlugins: async () => [{ pluginId: '1' } as EffectivePlugin],
      onInstalled,
    })(rows);
  start();
  await vi.waitFor(() => expect(onInstalled).toHaveBeenCalledOnce());
  expect(installPlugin.mock.calls.map(([{ pluginId }]) => pluginId)).toEqual(['2', '6']);
  expect(isBackfilled).toBe(isDone);
});

import { shownValue } from '../../../foundation/resources/readState.ts';
import type { createConnectedAppCountStore } from './connectedAppCount.ts';
import { dedupeMcpServerRows } from './dedupeMcpServerRows.ts';
import type { McpStore } from './mcp/mcpStore.ts';

/** Keeps count of the connected apps. An app with several accounts counts as one. */
export const followConnectedApps = (
  { knownServers }: Pick<McpStore, 'knownServers'>,
  { remember }: Pick<ReturnType<typeof createConnectedAppCountStore>, 'remember'>,
) =>
  knownServers.subscribe(() => {
    const servers = shownValue(knownServers.get())?.servers;
    if (!servers) return;
    const connected = dedupeMcpServerRows(servers).filter(({ status }) => status === 'connected');
    remember(new Set(connected.map(({ pluginId, name }) => pluginId ?? name)).size);
  });

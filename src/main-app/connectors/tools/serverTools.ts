import type { McpServerTool } from '../../../contracts/host/connectors.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import type { AccountConnectors } from '../accountConnectors.ts';
import { isCommandRow } from './discovery.ts';

/** For the page on which the user switches a server's tools. */
export async function listServerTools(
  { registry, hub }: Pick<AccountConnectors, 'registry' | 'hub'>,
  serverId: string,
): Promise<McpServerTool[]> {
  const row = await registry.resolveDisplayServer(serverId);
  if (!row) return [];
  const { levelOf, reads, writes } = hub.levelsOf(row);
  const { tools: listed, statuses } = await hub.readToolListing();
  // The listing doesn't wait for a slow box, but whoever asks for this server does.
  const isAwaited = isCommandRow(row) && statuses.get(row.serverIdentifier)?.status === 'initializing';
  const tools = isAwaited
    ? (await hub.listBoxTools([row.serverIdentifier])).flatMap((server) => server.tools)
    : listed;
  // Each account of a server lists all of its tools.
  const byName = new Map(
    tools
      .filter(({ providerIdentifier }) => providerIdentifier.split('#')[0] === row.serverIdentifier)
      .map((tool) => [tool.name, tool]),
  );
  return [...byName.values()].map((tool) => {
    const isReadOnly = hub.isReadOnly(row, tool);
    const permission = levelOf(tool.name);
    return {
      name: tool.name,
      isDisabled: permission === 'blocked',
      ...withoutAbsent({
        description: tool.description || undefined,
        isReadOnly: isReadOnly || undefined,
        permission,
        groupPermission: isReadOnly ? reads : writes,
      }),
    };
  });
}

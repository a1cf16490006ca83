import type { McpServerTool } from '../../../contracts/host/connectors.ts';
import type { AccountConnectors } from '../accountConnectors.ts';

/** For the page on which the user switches a server's tools. */
export async function listServerTools(
  { registry, hub }: Pick<AccountConnectors, 'registry' | 'hub'>,
  serverId: string,
): Promise<McpServerTool[]> {
  const row = await registry.resolveDisplayServer(serverId);
  if (!row) return [];
  const isDisabled = hub.blocksOf(row);
  const { tools } = await hub.readToolListing();
  return tools
    .filter(({ providerIdentifier }) => providerIdentifier.split('#')[0] === row.serverIdentifier)
    .map((tool) => ({
      name: tool.name,
      ...(tool.description && { description: tool.description }),
      isDisabled: isDisabled(tool.name),
      ...(hub.isReadOnly(row, tool) && { isReadOnly: true }),
    }));
}

import { reportDesktopEdgeFailureClass } from '../../../foundation/errors/edgeFailures.ts';
import { isCommandServer, type McpServerConfig, mcpServerConfig } from '../../../foundation/mcp/mcpConfig.ts';
import { type BotClientDeps, botClient } from '../../bot-services/clients/botClient.ts';
import { ConnectorsService } from '../backendMcpExec.ts';
import type { AccountServers } from './accountServers.ts';
import { isWithheld } from './displayRows.ts';
import { storedServersIn } from './storedServers.ts';

/** What the box needs to start the account's command servers, including their secrets. None of it is kept here. */
export interface DefinitionSource {
  /** Keyed by the servers' identifiers. */
  getPushedServerConfigs(): Promise<Record<string, McpServerConfig>>;
}

export function createDefinitionSource(
  deps: BotClientDeps,
  accountServers: Pick<AccountServers, 'last' | 'read'>,
): DefinitionSource {
  const { service, callOptions } = botClient(ConnectorsService, deps);

  /** Read because the rows name commands without their variables. Null: stored in a form that this build can't read. */
  async function readOwnConfigs(): Promise<ReadonlyMap<string, McpServerConfig | null>> {
    const { configJson, serverMetadataByName } = await service().getMcpConfig({}, callOptions);
    const stored = storedServersIn(configJson);
    // Without their variables, the servers would run and fail.
    if (!stored) throw new Error('The stored MCP servers can’t be read.');
    return new Map(
      Object.entries(stored).flatMap(([name, entry]) => {
        const id = serverMetadataByName[name]?.serverId;
        if (id === undefined) return [];
        const checked = mcpServerConfig.check(entry, [name]);
        if (!checked.ok) reportDesktopEdgeFailureClass('mcp', 'stored-server', 'unreadable');
        return [[String(id), checked.ok ? checked.value : null]];
      }),
    );
  }

  return {
    async getPushedServerConfigs() {
      const { servers } = accountServers.last() ?? (await accountServers.read());
      const commands = servers.flatMap((row) =>
        row.config && isCommandServer(row.config) && !isWithheld(row) ? [{ ...row, config: row.config }] : [],
      );
      if (commands.length === 0) return {};
      const own = await readOwnConfigs();
      return Object.fromEntries(
        commands.flatMap(({ id, serverIdentifier, config }) => {
          const known = own.has(id) ? own.get(id) : config;
          return known ? [[serverIdentifier, known]] : [];
        }),
      );
    },
  };
}

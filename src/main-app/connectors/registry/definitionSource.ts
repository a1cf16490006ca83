import { isCommandServer, type McpServerConfig, parseMcpConfig } from '../../../foundation/mcp/mcpConfig.ts';
import { type BotClientDeps, botClient } from '../../bot-services/clients/botClient.ts';
import { ConnectorsService } from '../backendMcpExec.ts';
import type { AccountServers } from './accountServers.ts';
import { isWithheld } from './displayRows.ts';

/** What the box needs to start the account's command servers, their secrets among it. Nothing of that is kept here. */
export interface DefinitionSource {
  /** By the servers' identifiers. */
  getPushedServerConfigs(): Promise<Record<string, McpServerConfig>>;
}

export function createDefinitionSource(
  deps: BotClientDeps,
  accountServers: Pick<AccountServers, 'last' | 'read'>,
): DefinitionSource {
  const { service, callOptions } = botClient(ConnectorsService, deps);

  /** The rows name commands without their variables. */
  async function readOwnConfigs(): Promise<ReadonlyMap<string, McpServerConfig>> {
    const { configJson, serverMetadataByName } = await service().getMcpConfig({}, callOptions);
    const { mcpServers } = parseMcpConfig(configJson) ?? { mcpServers: {} };
    return new Map(
      Object.entries(mcpServers).flatMap(([name, config]) => {
        const id = serverMetadataByName[name]?.serverId;
        return id === undefined ? [] : [[String(id), config]];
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
        commands.map(({ id, serverIdentifier, config }) => [serverIdentifier, own.get(id) ?? config]),
      );
    },
  };
}

import type { McpListingState, RemoveServerOutcome } from '../../../../contracts/host/connectors.ts';
import type { ArgsOf } from '../../../../contracts/host/mainEdge.ts';
import { DEFAULT_MCP_ACCOUNT_KEY } from '../../../../foundation/model/connectors/mcpAccountKey.ts';
import { parseJsonOrUndefined } from '../../../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../../../foundation/validate/records.ts';
import { orAsListed } from '../../reads/orAsListed.ts';
import type { DesktopClient } from '../../transport/desktopClient.ts';
import { accountKeyOf } from './connectorKeys.ts';

type Account = Pick<ArgsOf<'removeMcpAccount'>, 'serverId' | 'accountKey'>;

/** Whether an account is signed in. The backend may list it by itself, or with its server. */
export function hasAccount(state: McpListingState | undefined, { serverId, accountKey }: Account): boolean {
  const key = accountKeyOf({ accountKey });
  return (
    state?.servers.some(
      ({ id, accounts = [], hasDefaultSlotToken }) =>
        id === serverId &&
        (accounts.some((one) => accountKeyOf(one) === key && one.hasToken) ||
          (key === DEFAULT_MCP_ACCOUNT_KEY && hasDefaultSlotToken === true)),
    ) ?? false
  );
}

/** What the host is told to do with the account's servers and plugins. Whether an answer was lost, its lists tell. */
export function createServerCommands(desktop: DesktopClient) {
  const read = () => desktop.getMcpState();
  /** Null: only the answer was lost. A plugin that brings skills alone has no server, so its own list is asked. */
  async function orAsInstalled<Reply>(write: Promise<Reply>, pluginId: string, isInstalled: boolean) {
    const { reply } = await orAsListed<{ reply: Reply | null; isThere: boolean }>(
      write.then((reply) => ({ reply, isThere: isInstalled })),
      async () => {
        const plugins = await desktop.getEffectivePlugins();
        return { reply: null, isThere: plugins.some((plugin) => plugin.pluginId === pluginId) };
      },
      ({ isThere }) => isThere === isInstalled,
    );
    return reply;
  }

  return {
    addServer(args: ArgsOf<'addMcpServer'>) {
      const config = parseJsonOrUndefined(args.configJson);
      return orAsListed(desktop.addMcpServer(args), read, ({ servers }) =>
        servers.some(
          ({ name, url, command }) =>
            name === args.name.trim() &&
            isUnknownRecord(config) &&
            config.url === url &&
            config.command === command,
        ),
      );
    },
    removeServer: (serverId: string) =>
      orAsListed<RemoveServerOutcome>(
        desktop.removeMcpServer({ serverId }),
        async () => {
          const state = await read();
          return { removed: !state.servers.some(({ id }) => id === serverId), state };
        },
        ({ removed }) => removed,
      ),
    renameAccount: (args: ArgsOf<'renameMcpAccount'>) =>
      orAsListed(
        desktop.renameMcpAccount(args),
        read,
        (state) => hasAccount(state, { ...args, accountKey: args.newAccountKey }) && !hasAccount(state, args),
      ),
    setEnabled: (args: ArgsOf<'setOrvoConnectorEnabled'>) =>
      orAsListed(desktop.setOrvoConnectorEnabled(args), read, ({ servers }) =>
        servers.some(
          ({ id, disabledByUser = false }) => id === args.serverId && disabledByUser !== args.enabled,
        ),
      ),
    installEntry: async (entry: ArgsOf<'installEntry'>): Promise<McpListingState> =>
      (await orAsInstalled(desktop.installEntry(entry), entry.entryId, true)) ?? read(),
    uninstallPlugin: async (args: ArgsOf<'uninstallPlugin'>): Promise<RemoveServerOutcome> =>
      (await orAsInstalled(desktop.uninstallPlugin(args), args.pluginId, false)) ?? {
        removed: true,
        state: await read(),
        plugin: { pluginId: args.pluginId },
      },
  };
}

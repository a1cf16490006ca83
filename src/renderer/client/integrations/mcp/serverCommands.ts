import type { McpListingState, RemoveServerOutcome } from '../../../../contracts/host/connectors.ts';
import type { ArgsOf } from '../../../../contracts/host/mainEdge.ts';
import { DEFAULT_MCP_ACCOUNT_KEY } from '../../../../foundation/model/connectors/mcpAccountKey.ts';
import { ClientError } from '../../../../foundation/resources/clientFailure.ts';
import { parseJsonOrUndefined } from '../../../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../../../foundation/validate/records.ts';
import { withLostWriteCheck } from '../../reads/withLostWriteCheck.ts';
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

/** A host that refuses has written nothing: what the lists show was there before, perhaps with other values. */
function noteRefusal<Reply>(write: Promise<Reply>) {
  const outcome = { isRefused: false };
  const reply = write.catch((error: unknown) => {
    outcome.isRefused = error instanceof ClientError && /^mcp-(?:add|config)\//.test(error.failure.code);
    throw error;
  });
  return { reply, outcome };
}

/**
 * What the host is told to do with the account's servers and plugins. If an answer is lost, the host's lists tell
 * whether the command has worked.
 */
export function createServerCommands(desktop: DesktopClient) {
  const read = () => desktop.getMcpState();
  /** Null: only the answer was lost. A plugin that brings skills alone has no server, so its own list is asked. */
  async function orAsInstalled<Reply>(write: Promise<Reply>, pluginId: string, isInstalled: boolean) {
    const noted = noteRefusal(write);
    const { reply } = await withLostWriteCheck<{ reply: Reply | null; isThere: boolean }>(
      noted.reply.then((answer) => ({ reply: answer, isThere: isInstalled })),
      async () => {
        const plugin = (await desktop.getEffectivePlugins()).find((one) => one.pluginId === pluginId);
        // A plugin that is switched off is listed too, and is installed once more to be of use again.
        return { reply: null, isThere: isInstalled ? plugin?.isEnabled === true : plugin !== undefined };
      },
      ({ isThere }) => !noted.outcome.isRefused && isThere === isInstalled,
    );
    return reply;
  }

  return {
    addServer(args: ArgsOf<'addMcpServer'>) {
      const config = parseJsonOrUndefined(args.configJson);
      const { reply, outcome } = noteRefusal(desktop.addMcpServer(args));
      return withLostWriteCheck(
        reply,
        read,
        ({ servers }) =>
          !outcome.isRefused &&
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
      withLostWriteCheck<RemoveServerOutcome>(
        desktop.removeMcpServer({ serverId }),
        async () => {
          const state = await read();
          return { removed: !state.servers.some(({ id }) => id === serverId), state };
        },
        ({ removed }) => removed,
      ),
    renameAccount: (args: ArgsOf<'renameMcpAccount'>) =>
      withLostWriteCheck(
        desktop.renameMcpAccount(args),
        read,
        (state) => hasAccount(state, { ...args, accountKey: args.newAccountKey }) && !hasAccount(state, args),
      ),
    setEnabled: (args: ArgsOf<'setOrvoConnectorEnabled'>) =>
      withLostWriteCheck(desktop.setOrvoConnectorEnabled(args), read, ({ servers }) =>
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

import type { SessionId } from '../../../foundation/model/bots/sessionIds.ts';
import { createSingleFlight } from '../../../foundation/resources/singleFlight.ts';
import { type BotClientDeps, botClient } from '../../bot-services/clients/botClient.ts';
import { ConnectorsService } from '../backendMcpExec.ts';
import { isTurnedOff, rowIdOf, toDisplayServer } from './displayRows.ts';
import type { AccountDisplayConfig, McpDisplayServer } from './displayServer.ts';
import type { RowScope } from './mcpServerRegistry.ts';

/** The servers that the backend has for the account. */
export interface AccountServers {
  /** Joins a read that is under way. */
  read(): Promise<AccountDisplayConfig>;
  /** Call it after a change, which a read under way may have missed. */
  readAnew(): Promise<AccountDisplayConfig>;
  /** As last read. */
  last(): AccountDisplayConfig | null;
  /** Applies what a write is known to have done, which may be long before the rows can be read again. */
  amend(change: (rows: McpDisplayServer[]) => McpDisplayServer[]): void;
  /** Something may have changed, which a read under way may have missed: the next caller reads anew. */
  expire(): void;
  /** Whether a change is known that hasn't been read yet. */
  isOutdated(): boolean;
  readOfBot(agentId: string, sessionId?: SessionId): Promise<McpDisplayServer[]>;
}

export function createAccountServers(
  deps: BotClientDeps & { onRead?(rows: readonly McpDisplayServer[]): void },
): AccountServers {
  const { service, callOptions } = botClient(ConnectorsService, deps);
  const readRows = async ({ orvoBotAgentId, orvoBotSessionId }: RowScope = {}) => {
    const { servers } = await service().getAvailableMcpServers(
      { ...(orvoBotAgentId && { orvoBotAgentId }), ...(orvoBotSessionId && { orvoBotSessionId }) },
      callOptions,
    );
    return servers
      .map((info) => ({ info, row: toDisplayServer(info, rowIdOf(info)) }))
      .filter(({ row }) => row.config || row.servedBy);
  };

  let last: AccountDisplayConfig | null = null;
  let isOutdated = false;
  const flight = createSingleFlight<AccountDisplayConfig>({
    async read() {
      const rows = (await readRows()).map(({ row }) => row);
      // Servers that the user or an administrator has turned off are listed too: they say so, and can be removed. They
      // come last, since the first row of a plugin or a name speaks for it. The product's own have a switch, and keep
      // their place.
      const isLast = (row: McpDisplayServer) => isTurnedOff(row) && row.servedBy !== 'orvo';
      return { servers: rows.toSorted((one, other) => Number(isLast(one)) - Number(isLast(other))) };
    },
    install(config) {
      last = config;
      isOutdated = false;
      deps.onRead?.(config.servers);
    },
  });
  const afterRun = async (run: Promise<void>): Promise<AccountDisplayConfig> => {
    await run;
    // A newer read has taken this one's place.
    if (!last || flight.isInFlight) return afterRun(flight.run());
    return last;
  };
  return {
    read: () => afterRun(flight.run()),
    readAnew() {
      isOutdated = true;
      return afterRun(flight.runLatest());
    },
    last: () => last,
    amend(change) {
      if (last) last = { ...last, servers: change(last.servers) };
    },
    expire() {
      isOutdated = true;
      flight.supersede();
    },
    isOutdated: () => isOutdated,
    async readOfBot(orvoBotAgentId, orvoBotSessionId) {
      const rows = await readRows({ orvoBotAgentId, orvoBotSessionId });
      const isUsable = ({ info, row }: (typeof rows)[number]) =>
        info.enabled && (row.serverIdentifier !== '' || row.servedBy === 'orvo');
      return rows.filter(isUsable).map(({ row }) => row);
    },
  };
}

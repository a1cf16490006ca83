import type { SessionId } from '../../../foundation/model/bots/sessionIds.ts';
import { createSingleFlight } from '../../../foundation/resources/singleFlight.ts';
import { McpServedBy } from '../../../proto/duzaziru/v1/connectors_pb.js';
import { type BotClientDeps, botClient } from '../../bot-services/clients/botClient.ts';
import { ConnectorsService } from '../backendMcpExec.ts';
import { rowIdOf, toDisplayServer } from './displayRows.ts';
import type { AccountDisplayConfig, McpDisplayServer } from './displayServer.ts';
import type { RowScope } from './mcpServerRegistry.ts';

/** The servers that the backend has for the account. */
export interface AccountServers {
  /** Joins a read that is under way. */
  read(): Promise<AccountDisplayConfig>;
  /** For after a change, which a read under way may have missed. */
  readAnew(): Promise<AccountDisplayConfig>;
  /** As last read. */
  last(): AccountDisplayConfig | null;
  /** Applies what a write is known to have done, which may be long before the rows can be read again. */
  amend(change: (rows: McpDisplayServer[]) => McpDisplayServer[]): void;
  /** Something may have changed, which a read under way may have missed: whoever comes next reads anew. */
  expire(): void;
  /** A change is known of, and not yet read. */
  isOutdated(): boolean;
  /** Reads the servers of one Bot. */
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
      .filter(({ row }) => row.serverIdentifier !== '' && (row.config || row.servedBy));
  };

  let last: AccountDisplayConfig | null = null;
  let isOutdated = false;
  const flight = createSingleFlight<AccountDisplayConfig>({
    async read() {
      const rows = await readRows();
      // What is off is only offered, except for the product's own: those have a switch.
      const isOffered = ({ info }: (typeof rows)[number]) =>
        !info.enabled && info.servedBy !== McpServedBy.ORVO;
      const rowsWhere = (isWanted: (row: (typeof rows)[number]) => boolean) =>
        rows.filter(isWanted).map(({ row }) => row);
      const catalogOnlyServers = rowsWhere(isOffered);
      return {
        servers: rowsWhere((row) => !isOffered(row)),
        ...(catalogOnlyServers.length > 0 && { catalogOnlyServers }),
      };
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
      return rows.filter(({ info }) => info.enabled).map(({ row }) => row);
    },
  };
}

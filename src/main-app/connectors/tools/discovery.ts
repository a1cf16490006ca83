import type { Clock } from '../../../foundation/clock.ts';
import { reportDesktopEdgeFailureClass } from '../../../foundation/errors/edgeFailures.ts';
import { isCommandServer } from '../../../foundation/mcp/mcpConfig.ts';
import { mcpDisplayStatusOf, type McpServerStatus } from '../../../foundation/mcp/serverStatus.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import type { BackendMcpExec } from '../backendMcpExec.ts';
import type { AccountServers } from '../registry/accountServers.ts';
import { isWithheld } from '../registry/displayRows.ts';
import type { AccountDisplayConfig, McpDisplayServer } from '../registry/displayServer.ts';
import type { ReportListing } from '../registry/listingReports.ts';
import { reportMcpFailure } from '../reportMcpFailure.ts';
import type { ListedServer, McpTool } from './mcpTool.ts';

export interface McpToolListing {
  tools: McpTool[];
  /** Keyed by the servers' identifiers. */
  statuses: ReadonlyMap<string, McpServerStatus>;
  /** Which servers it was made for. */
  resolvedKey: string;
}

export interface DiscoveryDeps {
  accountServers: Pick<AccountServers, 'last' | 'read'>;
  backend: Pick<BackendMcpExec, 'listTools'>;
  listBox(servers: readonly string[]): Promise<ListedServer[]>;
  reportListing: ReportListing;
  clock: Clock;
}

/** The backend's tools wait this long for a box that is slow to list its own. */
const BOX_GRACE_MS = 500;
const DISCOVERY_TIMEOUT_MS = 120_000;

export const isCommandRow = ({ config }: Pick<McpDisplayServer, 'config'>): boolean =>
  config !== undefined && isCommandServer(config);

/** The servers that can be used, by whom to ask about them: the backend, or the box. */
export const identifiersOf = ({ servers }: AccountDisplayConfig) => {
  const usable = servers.filter((row) => !isWithheld(row));
  const of = (rows: McpDisplayServer[]) => rows.map((row) => row.serverIdentifier).sort();
  return {
    remote: of(usable.filter((row) => !isCommandRow(row))),
    commands: of(usable.filter(isCommandRow)),
  };
};

const keyOf = (config: AccountDisplayConfig): string => JSON.stringify(identifiersOf(config));
const keyOfDeclared = (mcpConfigJson: string): string => `declared ${mcpConfigJson}`;

/** Finds out which tools there are, in the backend and in the box. */
export function createDiscovery({ accountServers, backend, listBox, reportListing, clock }: DiscoveryDeps) {
  const deadline = createDeadlinePolicy({
    name: 'mcp-tools-discovery',
    timeoutMs: DISCOVERY_TIMEOUT_MS,
    clock,
  });
  const grace = createDeadlinePolicy({ name: 'mcp-box-grace', timeoutMs: BOX_GRACE_MS, clock });

  async function listBackend(servers: readonly string[], mcpConfigJson?: string): Promise<ListedServer[]> {
    if (mcpConfigJson === undefined && servers.length === 0) return [];
    const startedMs = clock.monotonicNow();
    const tell = (outcome: 'ok' | 'error') =>
      reportListing({
        stage: 'backend_read',
        caller: mcpConfigJson === undefined ? 'tools' : 'bot_tools',
        serverCount: servers.length,
        source: 'new',
        isBounded: false,
        outcome,
        durationMs: clock.monotonicNow() - startedMs,
      });
    const listed = await backend.listTools(servers, mcpConfigJson).catch((error: unknown) => {
      tell('error');
      throw error;
    });
    tell('ok');
    if (listed.length === 0) reportDesktopEdgeFailureClass('mcp', 'backend-list-tools', 'none_resolved');
    return listed;
  }

  /** `onLate` hears of a box that answers only after the others. */
  async function discover(
    mcpConfigJson: string | undefined,
    onLate: (listing: McpToolListing) => void,
  ): Promise<McpToolListing> {
    // Only the backend is asked about a Bot's own servers.
    if (mcpConfigJson !== undefined)
      return listingOf(await listBackend([], mcpConfigJson), keyOfDeclared(mcpConfigJson));
    const config = accountServers.last() ?? (await accountServers.read());
    const { remote, commands } = identifiersOf(config);
    const key = keyOf(config);
    if (commands.length === 0) return listingOf(await listBackend(remote), key);
    const box = listBox(commands);
    if (remote.length === 0) return listingOf(await box, key);

    const startedMs = clock.monotonicNow();
    const sinceStart = () => clock.monotonicNow() - startedMs;
    const hosted = listBackend(remote);
    box
      .then(async (listed) => onLate(listingOf([...(await hosted), ...listed], key)))
      .catch((error: unknown) => reportMcpFailure('box-settings-list', error));
    const listed = await hosted;
    const hostedMs = sinceStart();
    const fromBox = await grace.run(() => box).catch(() => null);
    const listing = listingOf([...listed, ...(fromBox ?? [])], key);
    if (fromBox) return listing;
    const serverCount = commands.length;
    reportListing({ stage: 'box_deferred', serverCount, hostedMs, durationMs: sinceStart() });
    const tellSettled = (outcome: 'listed' | 'failed') =>
      reportListing({ stage: 'box_settled', serverCount, outcome, durationMs: sinceStart() });
    void box.then(
      () => tellSettled('listed'),
      () => tellSettled('failed'),
    );
    const waiting = commands.map((name): [string, McpServerStatus] => [name, { status: 'initializing' }]);
    return { ...listing, statuses: new Map([...listing.statuses, ...waiting]) };
  }

  return {
    discover: (mcpConfigJson: string | undefined, onLate: (listing: McpToolListing) => void) =>
      deadline.run(() => discover(mcpConfigJson, onLate)),
    /** Null while nothing is known of the account's servers. */
    currentKey(mcpConfigJson: string | undefined): string | null {
      if (mcpConfigJson !== undefined) return keyOfDeclared(mcpConfigJson);
      const config = accountServers.last();
      return config && keyOf(config);
    },
  };
}

export const statusOf = ({
  status,
  statusDetail,
  statusReason,
  pendingSignIn,
}: ListedServer): McpServerStatus =>
  mcpDisplayStatusOf(status, {
    ...(statusDetail && { technicalDetail: statusDetail, message: statusDetail }),
    ...(statusReason && { reason: statusReason }),
    ...(pendingSignIn && { pendingSignIn }),
  });

const listingOf = (servers: readonly ListedServer[], resolvedKey: string): McpToolListing => ({
  tools: servers.flatMap(({ tools }) => tools),
  statuses: new Map(servers.map((server) => [server.serverIdentifier, statusOf(server)])),
  resolvedKey,
});

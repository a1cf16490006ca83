import type { McpListingState, McpServerSummary } from '../../../contracts/host/connectors.ts';
import { isCommandServer } from '../../../foundation/mcp/mcpConfig.ts';
import type { McpServerStatus } from '../../../foundation/mcp/serverStatus.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import { isCommandRow, statusOf } from '../tools/discovery.ts';
import type { ListedServer, McpTool } from '../tools/mcpTool.ts';
import { holdsCredential, isWithheld, unlistedServerStatus } from './displayRows.ts';
import type { AccountDisplayConfig, McpDisplayServer } from './displayServer.ts';
import type { ListingCache } from './listingCache.ts';
import type { SignInState } from './signInStates.ts';

export interface SummaryDeps {
  listings: Pick<ListingCache, 'backendEntriesFor' | 'boxServerFor' | 'boxStateFor'>;
  signInStateOf(serverIdentifier: string): SignInState | undefined;
  blocksOf(row: McpDisplayServer): (toolName: string) => boolean;
  instructionsFor(serverId: string): string | undefined;
}

const SIGNED_OUT: McpServerStatus = {
  status: 'needsAuth',
  statusDetail: { kind: 'authentication_required' },
};

/** Makes the pages' rows of what the account has configured and what backend and box have told. */
export function createSummaries({ listings, signInStateOf, blocksOf, instructionsFor }: SummaryDeps) {
  const describe = (
    row: McpDisplayServer,
  ): Omit<McpServerSummary, 'status' | 'statusDetail' | 'toolCount'> => {
    const { id, name, serverIdentifier, isTeamServer, config, servedBy } = row;
    return {
      id,
      name,
      serverIdentifier,
      isTeamServer,
      transport: isCommandRow(row) ? 'stdio' : 'http',
      ...withoutAbsent({
        pluginId: row.pluginId,
        pluginDisplayName: row.pluginDisplayName,
        pluginTeam: row.pluginTeam ? row.pluginDisplayName : undefined,
        servedBy,
        accounts: row.accounts,
        hasDefaultSlotToken: row.hasDefaultSlotToken,
        url: config && !isCommandServer(config) ? config.url : undefined,
        command: config && isCommandServer(config) ? config.command : undefined,
        logoUrl: row.logoUrl,
        customInstructions: instructionsFor(id),
        mivrenScmProvider: row.mivrenScmProvider,
        credentialIsMivrenAccount: row.credentialIsMivrenAccount,
        singleAccount: row.singleAccount,
        needsPluginSetup: row.needsPluginSetup,
        isRequired: row.isRequired,
        managedByTeamPluginPolicy: row.managedByTeamPluginPolicy,
        disabledByUser: row.disabledByUser,
        dataCenters: row.dataCenters,
      }),
    };
  };
  const withStatus = (
    row: McpDisplayServer,
    status: McpServerStatus,
    tools: readonly McpTool[] = [],
  ): McpServerSummary => {
    const isBlocked = blocksOf(row);
    const blocked = tools.filter(({ name }) => isBlocked(name)).length;
    return {
      ...describe(row),
      ...status,
      toolCount: tools.length - blocked,
      ...(blocked > 0 && { disabledToolCount: blocked }),
    };
  };

  const withheld = (row: McpDisplayServer): McpServerSummary => withStatus(row, unlistedServerStatus(row));

  function ofBox(row: McpDisplayServer): McpServerSummary {
    const listed = listings.boxServerFor(row.serverIdentifier);
    if (listed) return withStatus(row, statusOf(listed), listed.tools);
    switch (listings.boxStateFor(row.serverIdentifier)) {
      case 'unasked':
        return withStatus(row, { status: 'initializing' });
      case 'listed':
        return withStatus(row, {
          status: 'disconnected',
          statusDetail: { kind: 'not_reported_by_bot_computer' },
        });
      case 'failed':
        return withStatus(row, {
          status: 'disconnected',
          statusDetail: { kind: 'bot_computer_unreachable' },
        });
    }
  }

  /** One row, or one for each of the accounts that the backend lists separately. */
  function ofBackend(row: McpDisplayServer): McpServerSummary[] {
    const entries = listings.backendEntriesFor(row.serverIdentifier);
    if (entries?.length === 0)
      return [withStatus(row, { status: 'disconnected', statusDetail: { kind: 'not_reported_by_backend' } })];
    const whole = entries?.find(({ serverIdentifier }) => serverIdentifier === row.serverIdentifier);
    const ofAccounts = entries ? accountRowsOf(row, entries, { isWhole: whole !== undefined }) : [];
    if (whole) return [withStatus(row, statusOf(whole), whole.tools), ...ofAccounts];
    if (ofAccounts.length > 0) return ofAccounts;
    return [withStatus(row, byCredentials(row) ?? { status: 'initializing' })];
  }

  /** The user may have added, renamed and removed accounts since the backend has listed them. */
  const accountRowsOf = (
    row: McpDisplayServer,
    entries: readonly ListedServer[],
    { isWhole }: { isWhole: boolean },
  ): McpServerSummary[] =>
    (row.accounts ?? []).flatMap(({ accountKey, hasToken, serverIdentifier: own }) => {
      const serverIdentifier = own ?? `${row.serverIdentifier}#${accountKey}`;
      const entry = entries.find((one) => one.serverIdentifier === serverIdentifier);
      if (!entry && (isWhole || !hasToken)) return [];
      const summary = entry
        ? withStatus(row, statusOf(entry), entry.tools)
        : withStatus(row, { status: 'initializing' });
      return [{ ...summary, serverIdentifier, rowServerIdentifier: row.serverIdentifier, accountKey }];
    });

  /** A sign-in that is known to have ended shows at once. */
  const byCredentials = ({ serverIdentifier, accounts }: McpDisplayServer): McpServerStatus | null => {
    const states = [serverIdentifier, ...(accounts ?? []).map((one) => one.serverIdentifier ?? '')].flatMap(
      (identifier) => signInStateOf(identifier) ?? [],
    );
    return states.length > 0 && states.every((state) => state === 'signedOut') ? SIGNED_OUT : null;
  };

  return {
    stateOf({ servers, catalogOnlyServers = [] }: AccountDisplayConfig): McpListingState {
      const catalogOnly = catalogOnlyServers.map(withheld);
      return {
        servers: servers.flatMap((row) => {
          if (isWithheld(row)) return [withheld(row)];
          return isCommandRow(row) ? [ofBox(row)] : ofBackend(row);
        }),
        ...(catalogOnly.length > 0 && { catalogOnlyServers: catalogOnly }),
      };
    },
    /** For a Bot's own servers, of which only the sign-ins are known. */
    ofBot: (row: McpDisplayServer): McpServerSummary => {
      if (isWithheld(row)) return withheld(row);
      if (isCommandRow(row))
        return withStatus(row, { status: 'disconnected', statusDetail: { kind: 'runs_on_bot_computer' } });
      return withStatus(
        row,
        holdsCredential(row) ? (byCredentials(row) ?? { status: 'connected' }) : SIGNED_OUT,
      );
    },
  };
}

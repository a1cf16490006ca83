import type {
  McpListingState,
  McpListingUpdate,
  McpServerSummary,
  McpServerTool,
} from '../../../../contracts/host/connectors.ts';
import { mcpDisplayStatusOf } from '../../../../foundation/mcp/serverStatus.ts';
import { structuralEquals } from '../../../../foundation/resources/structuralEquals.ts';

// Rows that didn't change stay the same objects from list to list, and so does a list in which none did.

type Row = McpServerSummary;

const listingOf = (servers: Row[], catalogOnly: readonly Row[] = []): McpListingState => ({
  servers,
  ...(catalogOnly.length > 0 && { catalogOnlyServers: [...catalogOnly] }),
});

function withRows(state: McpListingState, change: (row: Row) => Row): McpListingState {
  const servers = state.servers.map(change);
  return servers.every((row, at) => row === state.servers[at]) ? state : { ...state, servers };
}

/** What has become known of single servers since they were listed. */
export function applyServerStatusReports(
  state: McpListingState,
  reports: readonly McpListingUpdate[],
): McpListingState {
  const byServer = new Map(reports.map((report) => [report.serverIdentifier, report]));
  return withRows(state, (row) => {
    const report = byServer.get(row.serverIdentifier);
    if (!report) return row;
    const { status, statusDetail, statusReason, pendingSignIn, toolCount } = report;
    const { statusDetail: _, ...others } = row;
    const next: Row = {
      ...others,
      toolCount,
      ...mcpDisplayStatusOf(status, {
        ...(statusDetail && { technicalDetail: statusDetail }),
        ...(statusDetail && status === 'needsAuth' && { message: statusDetail }),
        ...(statusReason && { reason: statusReason }),
        ...(pendingSignIn && { pendingSignIn }),
      }),
    };
    return structuralEquals(row, next) ? row : next;
  });
}

export const showAsStarting = (state: McpListingState, hasSignedIn: (row: Row) => boolean): McpListingState =>
  withRows(state, (row) => {
    if (row.status !== 'needsAuth' || !hasSignedIn(row)) return row;
    const { statusDetail: _, ...others } = row;
    return { ...others, status: 'initializing' };
  });

const toolTotalOf = ({ toolCount, disabledToolCount = 0 }: Row) => toolCount + disabledToolCount;

/** Counts a server's tools anew. A list that doesn't fit the counted total is of another moment. */
export function applyListedTools(
  state: McpListingState,
  serverId: string,
  tools: readonly Pick<McpServerTool, 'isDisabled'>[],
): McpListingState {
  const totals = state.servers.filter(({ id }) => id === serverId).map(toolTotalOf);
  if (totals.every((total) => total === 0)) return state;
  if (totals.some((total) => total !== 0 && total !== tools.length)) return state;
  const disabled = tools.filter(({ isDisabled }) => isDisabled).length;
  return withRows(state, (row) => {
    if (row.id !== serverId || toolTotalOf(row) === 0) return row;
    const { disabledToolCount: _, ...others } = row;
    const next = {
      ...others,
      toolCount: tools.length - disabled,
      ...(disabled > 0 && { disabledToolCount: disabled }),
    };
    return structuralEquals(row, next) ? row : next;
  });
}

/** A server that is asked once more goes on showing its last status. */
export function carrySettledStatus(
  previous: McpListingState | undefined,
  next: McpListingState,
): McpListingState {
  const settled = new Map(
    previous?.servers
      .filter(({ status }) => status !== 'initializing' && status !== 'disconnected')
      .map((row) => [row.serverIdentifier, row]),
  );
  return withRows(next, (row) => {
    const before = row.status === 'initializing' ? settled.get(row.serverIdentifier) : undefined;
    if (!before) return row;
    const { status, statusDetail, toolCount } = before;
    return { ...row, status, toolCount, ...(statusDetail && { statusDetail }) } as Row;
  });
}

/** The backend hasn't told of the server, or gave no answer. */
const isUntold = ({ status, statusDetail }: Row): boolean =>
  status === 'initializing' || statusDetail?.kind === 'not_reported_by_backend';

/**
 * While the status of a server isn't known, the host lists one row for all of its accounts. Until it lists each account
 * by itself, those with a sign-in get a row each instead: the one that they had before, or for a new account a copy of
 * the server's.
 */
export function carryAccountRows(
  previous: McpListingState | undefined,
  next: McpListingState,
): McpListingState {
  const accountRowsOf = (row: Row): Row[] => {
    const known = previous?.servers.filter(
      ({ id, status, rowServerIdentifier }) =>
        row.status === 'initializing' &&
        id === row.id &&
        status === 'connected' &&
        rowServerIdentifier === row.serverIdentifier,
    );
    const held = row.accounts?.filter((account) => account.hasToken && account.serverIdentifier) ?? [];
    // After a start nothing is known of any of them but that they are there.
    if (!known?.length && held.length < 2) return [row];
    return held.flatMap(({ accountKey, serverIdentifier }): Row[] => {
      if (!serverIdentifier) return [];
      const before = known?.find((one) => one.serverIdentifier === serverIdentifier);
      return [before ?? { ...row, accountKey, serverIdentifier, rowServerIdentifier: row.serverIdentifier }];
    });
  };
  const servers = next.servers.flatMap((row) => {
    const accounts = isUntold(row) ? accountRowsOf(row) : [];
    return accounts.length > 0 ? accounts : [row];
  });
  return servers.every((row, at) => row === next.servers[at]) ? next : { ...next, servers };
}

export function shareUnchangedRows(
  previous: McpListingState | undefined,
  next: McpListingState,
): McpListingState {
  if (!previous || previous === next) return next;
  const share = (before: readonly Row[] = [], after: readonly Row[] = []) => {
    const rows = after.map((row, at) => {
      const known = before[at];
      return known && structuralEquals(known, row) ? known : row;
    });
    return { rows, isSame: before.length === rows.length && rows.every((row, at) => row === before[at]) };
  };
  const servers = share(previous.servers, next.servers);
  const catalogOnly = share(previous.catalogOnlyServers, next.catalogOnlyServers);
  return servers.isSame && catalogOnly.isSame ? previous : listingOf(servers.rows, catalogOnly.rows);
}

export const withoutRows = (
  { servers, catalogOnlyServers = [] }: McpListingState,
  isGone: (row: Row) => boolean,
): McpListingState => {
  const stays = (row: Row) => !isGone(row);
  return listingOf(servers.filter(stays), catalogOnlyServers.filter(stays));
};

import type {
  McpListingState,
  McpListingUpdate,
  McpServerSummary,
} from '../../../contracts/host/connectors.ts';
import { listingStatusOf, mcpDisplayStatusOf } from '../../../foundation/mcp/serverStatus.ts';
import { areJsonValuesEqual } from '../../../foundation/validate/json.ts';

/** What has become known since a listing was shown, and how that listing reads now. */
export function statusUpdatesOf(
  shown: McpListingState,
  settled: McpListingState,
): { updates: McpListingUpdate[]; shown: McpListingState } {
  const settledRows = new Map(settled.servers.map((row) => [row.serverIdentifier, row]));
  const updates: McpListingUpdate[] = [];
  const servers = shown.servers.map((row) => {
    const twin = settledRows.get(row.serverIdentifier);
    const listing = twin && listingStatusOf(twin);
    if (!twin || !listing) return row;
    const next = withListing(row, { ...listing, toolCount: twin.toolCount });
    if (areJsonValuesEqual(next, row)) return row;
    updates.push({ serverIdentifier: row.serverIdentifier, ...listing, toolCount: twin.toolCount });
    return next;
  });
  return updates.length > 0 ? { updates, shown: { ...shown, servers } } : { updates, shown };
}

/** Updates a row just as the pages do. */
function withListing(
  { status: _status, statusDetail: _detail, ...row }: McpServerSummary,
  {
    status,
    statusDetail,
    statusReason,
    pendingSignIn,
    toolCount,
  }: Omit<McpListingUpdate, 'serverIdentifier'>,
): McpServerSummary {
  const shown = mcpDisplayStatusOf(status, {
    ...(statusDetail && { technicalDetail: statusDetail, message: statusDetail }),
    ...(statusReason && { reason: statusReason }),
    ...(pendingSignIn && { pendingSignIn }),
  });
  return { ...row, ...shown, toolCount };
}

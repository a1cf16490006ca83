import type { McpServerSummary } from '../../../contracts/host/connectors.ts';
import type { CatalogEntry } from './catalogEntry.ts';
import { productServedRowOf } from './installState.ts';

/** Neither the team's admin nor the account stands in the way. */
export const isOffered = ({ teamAdminInstallBlocked, accountUnavailable }: CatalogEntry): boolean =>
  !teamAdminInstallBlocked && !accountUnavailable;

/**
 * For accounts that may only have what the product itself serves. The other entries are marked, not left out, since
 * links and Bots lead to them too.
 */
export const markUnavailableEntries = (
  catalog: readonly CatalogEntry[],
  servers: readonly McpServerSummary[],
): CatalogEntry[] =>
  catalog.map((entry) =>
    productServedRowOf(entry, servers) ? entry : { ...entry, accountUnavailable: true },
  );

import type { CatalogEntry } from './catalogEntry.ts';

/** Neither the team's admin nor the account stands in the way. */
export const isOffered = ({ teamAdminInstallBlocked, accountUnavailable }: CatalogEntry): boolean =>
  !teamAdminInstallBlocked && !accountUnavailable;

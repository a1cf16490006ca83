import type { TeamsTeamEnablement } from '../../../contracts/host/teamsApp.ts';
import { isHttpExternalUrl } from '../../../foundation/validate/webUrl.ts';

/** The website on which a team's admins look after the account. */
export interface Dashboard {
  websiteUrl: string;
}

/** The backend names pages there by their path alone. */
export function pageOnDashboard(path: string | undefined, { websiteUrl }: Dashboard): string | null {
  const url = path ? URL.parse(path, websiteUrl)?.href : undefined;
  return url && isHttpExternalUrl(url) ? url : null;
}

export const enablementOf = (
  { adminPagePath, reconnectRequired }: { adminPagePath?: string | undefined; reconnectRequired: boolean },
  dashboard: Dashboard,
): TeamsTeamEnablement => ({ reconnectRequired, adminPageUrl: pageOnDashboard(adminPagePath, dashboard) });

import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import type { SidebarSection } from '../../../foundation/model/bots/sidebarSections.ts';
import { AccountChangedFailure } from '../../accounts/backend/accountClients.ts';
import type { HostSettingsPatch } from '../../box/settings/hostSettings.ts';
import type { HostSettingsSync } from '../../box/settings/hostSettingsSync.ts';

/** What the user has chosen for their Bots, as the box keeps it for all devices. */
export interface BoxPreferences extends HostSettingsPatch {
  pinnedAgentIds?: readonly string[];
  sidebarSections?: readonly SidebarSection[];
  userTimeZone?: string;
  /** Empty for none. */
  userTimeZoneOverride?: string;
}

export interface BoxPreferencesPort {
  read: HostSettingsSync['read'];
  /** Null when the box couldn't be reached. */
  push(
    change: BoxPreferences,
    of: { expectedAccountScope: AccountScope },
  ): ReturnType<HostSettingsSync['push']>;
}

/** A page may still show another account than the one that is signed in by now. */
export function requireActiveScope(
  getActiveAccountScope: () => AccountScope | undefined,
  expected?: AccountScope,
): AccountScope {
  const active = getActiveAccountScope();
  if (active === undefined || (expected !== undefined && active !== expected))
    throw new AccountChangedFailure();
  return active;
}

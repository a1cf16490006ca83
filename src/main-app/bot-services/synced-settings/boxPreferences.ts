import type { HostSettingsPatch } from '../../../contracts/coordinator/hostSettings.ts';
import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import { AccountChangedFailure } from '../../accounts/backend/accountClients.ts';
import type { HostSettingsSync } from '../../box/settings/hostSettingsSync.ts';

/** What the user has chosen for their Bots, as the box keeps it for all devices. */
export interface BoxPreferencesPort {
  read: HostSettingsSync['read'];
  /** Null when the box couldn't be reached. */
  push(
    change: HostSettingsPatch,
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

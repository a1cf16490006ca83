import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { RootPorts } from '../rootPorts.ts';
import type { UsageMembers } from '../usage/usageModule.ts';
import { createDataSharingStore, type DataSharingStore } from './dataSharing.ts';
import { createReferralInviteStore, type ReferralInviteStore } from './referralInvites.ts';
import { createUsageWarningStore, type UsageWarningStore } from './usageWarning.ts';

/** What users are offered when their usage runs low. */
export interface OffersMembers {
  bonfire: ReferralInviteStore;
  dataSharing: DataSharingStore;
  usageWarning: UsageWarningStore;
}

export function createOffersModule(deps: ModuleDeps & UsageMembers): ClientModule<OffersMembers, RootPorts> {
  const bonfire = createReferralInviteStore(deps);
  const dataSharing = createDataSharingStore(deps);
  const usageWarning = createUsageWarningStore(deps);
  return {
    members: { bonfire, dataSharing: dataSharing.store, usageWarning: usageWarning.store },
    ports: {
      noteTeamChanged: () => dataSharing.lifecycle.noteWindowFocus(),
      noteEveryFocus() {
        // The user may have answered it on another computer.
        if (dataSharing.store.snapshots.get().offer === 'available') dataSharing.store.load();
      },
    },
    lifecycle: combineLifecycles(bonfire, dataSharing.lifecycle, usageWarning.lifecycle),
  };
}

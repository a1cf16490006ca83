import type { EnterpriseSpendLimit, EnterpriseUsage } from '../../../contracts/host/usage.ts';
import { deriveCell } from '../../../foundation/resources/deriveCell.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { createLinkOpener } from '../links/linkOpener.ts';
import type { AccountReadings } from '../root/enabledFeatures.ts';
import type { RootPorts } from '../rootPorts.ts';
import type { UsageMembers } from '../usage/usageModule.ts';
import { billingPageOf } from './billingPage.ts';
import { createTeamReading, type TeamReading } from './teamReading.ts';
import { createUnifiedBilling, type UnifiedBilling } from './unifiedBilling.ts';
import { createUnifiedCredits, readUnifiedCreditsWallet, type UnifiedCredits } from './unifiedCredits.ts';

export interface PaymentsMembers {
  unifiedBilling: UnifiedBilling;
  unifiedCredits: UnifiedCredits;
  enterpriseSpendLimit: TeamReading<EnterpriseSpendLimit>;
  enterpriseUsage: TeamReading<EnterpriseUsage>;
}

export function createCreditsModule(
  deps: ModuleDeps & UsageMembers,
): ClientModule<PaymentsMembers, RootPorts> {
  const { desktop, usageSummary } = deps;
  const openLink = createLinkOpener(desktop);
  const billing = createUnifiedBilling({
    ...deps,
    noteWallet(news) {
      if (news === 'changed') credits.noteWalletChanged();
      else if (news === 'replaced') credits.noteWalletReplaced();
      else credits.ingestWallet(news);
    },
  });
  const credits = createUnifiedCredits({
    ...deps,
    read: () => readUnifiedCreditsWallet(billing.members),
    openBillingDashboard: () => openLink(billingPageOf(shownValue(usageSummary.snapshots.get()))),
  });
  const enterpriseSpendLimit = createTeamReading(deps, {
    operation: 'getMivrenEnterpriseSpendLimit',
    read: (teamId) => desktop.getMivrenEnterpriseSpendLimit({ teamId }),
  });
  const enterpriseUsage = createTeamReading(deps, {
    operation: 'getMivrenEnterpriseUsage',
    read: (teamId) => desktop.getMivrenEnterpriseUsage({ teamId }),
  });
  const readings = deriveCell(
    [usageSummary.snapshots, billing.devScenario],
    (): AccountReadings =>
      withoutAbsent({
        hasUnifiedBilling:
          billing.devScenario.get()?.hasUnifiedBilling ?? shownValue(usageSummary.snapshots.get())?.isUnified,
      }),
  );

  return {
    members: {
      unifiedBilling: billing.members,
      unifiedCredits: credits,
      enterpriseSpendLimit,
      enterpriseUsage,
    },
    ports: {
      noteTeamChanged: billing.noteWalletChanged,
      noteEveryFocus() {
        billing.checkPurchases();
        credits.noteWindowFocus();
      },
      featureReadings: readings.snapshots,
    },
    lifecycle: combineLifecycles(
      // First, so that no read of the old account's wallet begins anew.
      {
        reset: billing.reset,
        connect: billing.connect,
        noteReconnect: billing.noteReconnect,
        dispose: billing.dispose,
      },
      { reset: credits.reset, noteReconnect: credits.noteReconnect, dispose: credits.dispose },
      enterpriseSpendLimit,
      enterpriseUsage,
      readings.dispose,
    ),
  };
}

import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { refreshIfRead } from '../reads/hostReads.ts';
import type { RootPorts } from '../rootPorts.ts';
import { type AccountAccessStore, createAccountAccessStore } from './access.ts';
import { accountSlotOf, type AuthStore, createAuthStore } from './auth.ts';
import { retireApprovalsOfClosedAsks } from './closedAsks.ts';
import { createFeedbackDialogStore, type FeedbackDialogStore } from './feedback.ts';
import { createLocalToolPermissionStore, type LocalToolPermissionStore } from './localToolPermission.ts';
import { createMachinesStore, type MachinesStore } from './machines.ts';
import { createSavedAccountsStore, type SavedAccountsStore } from './savedAccounts.ts';
import { createTermsStore, type TermsStore } from './terms.ts';

export interface AccountMembers {
  accountAccess: AccountAccessStore;
  auth: AuthStore;
  localToolPermission: LocalToolPermissionStore;
  machines: MachinesStore;
  orvoBotTerms: TermsStore;
  savedAccounts: SavedAccountsStore;
  feedbackDialog: FeedbackDialogStore;
}

export function createAccountModule(deps: ModuleDeps): ClientModule<AccountMembers, RootPorts> {
  const { desktop, session } = deps;
  const savedAccounts = createSavedAccountsStore(deps);
  // The account's session may have ended, and then it is no longer a saved account.
  const auth = createAuthStore({ ...deps, onSwitchFailed: savedAccounts.reread });
  const machines = createMachinesStore(deps);
  const orvoBotTerms = createTermsStore(desktop);
  const access = createAccountAccessStore(deps);
  const localToolPermission = createLocalToolPermissionStore({ ...deps, machines });
  const members: AccountMembers = {
    accountAccess: access.store,
    auth,
    localToolPermission,
    machines,
    orvoBotTerms,
    savedAccounts,
    feedbackDialog: createFeedbackDialogStore({ desktop, getAccountSlot: session.accountSlot.get }),
  };

  const stopBinding = auth.snapshots.subscribe(() => {
    const slot = accountSlotOf(auth.snapshots.get());
    if (slot === undefined) return;
    machines.bindAuth(slot);
    orvoBotTerms.bindAuth(slot);
  });
  // The team's ceiling may have changed which permission applies.
  const stopListening = desktop.subscribe({
    'team-member-policy-changed': () => refreshIfRead(localToolPermission),
  });
  return {
    members,
    ports: {
      entriesFeed: retireApprovalsOfClosedAsks(localToolPermission),
      // The host also announces a team while its account leaves.
      noteTeamChanged({ kept }) {
        if (!kept && session.accountSlot.get() !== null) access.noteTeamChanged();
      },
    },
    lifecycle: combineLifecycles(...Object.values(members), access.lifecycle, stopBinding, stopListening),
  };
}

import type { ClientModule, ModuleDeps } from '../../clientModule.ts';
import { combineLifecycles } from '../../lifecycle.ts';
import type { RosterReader } from '../../roster/rosterStore.ts';
import { accountSlotOf, type AuthStore } from '../auth.ts';
import { createDeviceOnboardedFlag } from './deviceOnboarded.ts';
import { createFirstRunStore, type FirstRunStore } from './firstRunStore.ts';

// LATER(onboarding): `onboardingRun`, and the confirmation of the main Bot at the end of the steps.
export function createFirstRunModule(
  deps: ModuleDeps & { auth: Pick<AuthStore, 'snapshots'>; roster: RosterReader },
): ClientModule<{ firstRun: FirstRunStore }> {
  const { auth, roster, session } = deps;
  const firstRun = createFirstRunStore({ ...deps, device: createDeviceOnboardedFlag(deps.registry) });

  const followAuth = () => {
    const state = auth.snapshots.get();
    const slot = accountSlotOf(state);
    if (slot !== undefined) firstRun.noteAccount(slot);
    // A page that is loaded anew in the middle of a sign-in.
    else if (state.flight?.flow === 'sign-in') firstRun.noteAccount(null);
  };
  // The saved roster counts too, so a returning user's window waits for no network.
  const followRoster = () => {
    const isOfThisAccount = session.accountSlot.get() === accountSlotOf(auth.snapshots.get());
    if (isOfThisAccount && roster.snapshots.get().agents.rows.length > 0) firstRun.noteHasAgents();
  };

  return {
    members: { firstRun },
    ports: {},
    lifecycle: combineLifecycles(
      { noteReconnect: firstRun.noteReconnect, dispose: firstRun.dispose },
      auth.snapshots.subscribe(followAuth),
      roster.snapshots.subscribe(followRoster),
    ),
  };
}

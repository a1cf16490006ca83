import { type BotHandOff, createBotHandOff } from '../../launcher/botHandOff.ts';
import { batch } from '../../../../foundation/resources/flushScheduler.ts';
import type { ClientModule, ModuleDeps } from '../../clientModule.ts';
import { combineLifecycles } from '../../lifecycle.ts';
import type { ExperimentsStore } from '../../experiments/experiments.ts';
import type { RosterMembers } from '../../roster/rosterModule.ts';
import { accountSlotOf, type AuthStore } from '../auth.ts';
import { createMainBotAdoption } from './adoptMainBot.ts';
import { createDeviceOnboardedFlag } from './deviceOnboarded.ts';
import { createFirstBotStore, type FirstBotStore } from './firstBot.ts';
import { createFirstRunStore, type FirstRunStore } from './firstRunStore.ts';
import { createOnboardingRunStore, type OnboardingRunStore } from './onboardingRun.ts';

/** Where in the window a Bot's mark stands. */
export interface MarkPlace {
  x: number;
  y: number;
  sizePx: number;
}

export interface FirstRunMembers {
  firstRun: FirstRunStore;
  onboardingRun: OnboardingRunStore;
  firstBot: FirstBotStore;
  botHandOff: BotHandOff<MarkPlace>;
}

export function createFirstRunModule(
  deps: ModuleDeps &
    Pick<RosterMembers, 'roster' | 'mainAgent'> & {
      auth: Pick<AuthStore, 'snapshots'>;
      experiments: Pick<ExperimentsStore, 'snapshots' | 'logGateExposure'>;
    },
): ClientModule<FirstRunMembers> {
  const { auth, roster, session, clock } = deps;
  const firstRun = createFirstRunStore({ ...deps, device: createDeviceOnboardedFlag(deps.registry) });
  const onboardingRun = createOnboardingRunStore({ ...deps, firstRun });
  const firstBot = createFirstBotStore(deps);
  const botHandOff = createBotHandOff<MarkPlace>(clock);
  const dropFlight = () => {
    const flight = botHandOff.snapshots.get();
    if (flight) botHandOff.land(flight.agentId);
  };
  const noteAccount = (slot: string | null) =>
    batch(() => {
      onboardingRun.noteAccount(slot);
      firstRun.noteAccount(slot);
    });

  const followAuth = () => {
    const state = auth.snapshots.get();
    const slot = accountSlotOf(state);
    if (slot !== undefined) noteAccount(slot);
    // The page was reloaded in the middle of a sign-in.
    else if (state.flight?.flow === 'sign-in') noteAccount(null);
  };
  // The saved roster counts too, so a returning user's window waits for no network.
  const followRoster = () => {
    const isOfThisAccount = session.accountSlot.get() === accountSlotOf(auth.snapshots.get());
    if (isOfThisAccount && roster.snapshots.get().agents.rows.length > 0) firstRun.noteHasAgents();
  };

  return {
    members: { firstRun, onboardingRun, firstBot, botHandOff },
    ports: {},
    lifecycle: combineLifecycles(
      { noteReconnect: firstRun.noteReconnect, dispose: firstRun.dispose },
      { dispose: onboardingRun.dispose },
      firstBot,
      createMainBotAdoption({ ...deps, onboardedThisSession: firstRun.onboardedThisSession }),
      { reset: dropFlight, dispose: botHandOff.dispose },
      auth.snapshots.subscribe(followAuth),
      roster.snapshots.subscribe(followRoster),
    ),
  };
}

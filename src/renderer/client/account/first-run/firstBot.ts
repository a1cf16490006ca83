import { type CellView, createCell } from '../../../../foundation/resources/cell.ts';
import { onAbort } from '../../../../foundation/timing/abort.ts';
import { captureError, reportOutcome } from '../../../platform/errorReports.ts';
import type { ModuleDeps } from '../../clientModule.ts';
import type { MainAgentStore } from '../../roster/mainAgent.ts';
import type { RosterStore } from '../../roster/rosterStore.ts';
import { createOnboardingProvisioner } from './onboardingBot.ts';
import { type StagingState, stageOnboardingBot } from './stageOnboardingBot.ts';

export type FirstBot =
  | { kind: 'none' | 'making' | 'failed' }
  | { kind: 'made'; agentId: string }
  /** The account has got Bots elsewhere meanwhile, and needs none. */
  | { kind: 'needless' };

export interface FirstBotFacts {
  /** What the user has said about themselves. */
  creatorContext: string;
  wasConnectScreenShown: boolean;
}

/** Makes the Bot that a new account begins with. */
export interface FirstBotStore {
  snapshots: CellView<FirstBot>;
  /** Does nothing while it is being made. After a failure, it goes on to make the same Bot. */
  make(facts: FirstBotFacts): void;
  reset(): void;
  dispose(): void;
}

export interface FirstBotDeps extends Pick<ModuleDeps, 'desktop' | 'session' | 'clock'> {
  roster: Pick<RosterStore, 'snapshots' | 'createAgentFromTemplate'>;
  mainAgent: Pick<MainAgentStore, 'setMainAgent'>;
}

const unstaged = (): StagingState => ({ isRunning: false, accountSlot: null, agentId: null });

export function createFirstBotStore(deps: FirstBotDeps): FirstBotStore {
  const { desktop, session, clock, roster, mainAgent } = deps;
  const state = createCell<FirstBot>({ kind: 'none' }, { name: 'first-bot' });
  const provisioner = createOnboardingProvisioner({ roster, clock });
  /** A new object after each change of account, by which late work can tell that it is out of date. */
  let staging = unstaged();

  async function attempt(own: StagingState, facts: FirstBotFacts): Promise<FirstBot> {
    // Another window may have made it since this one failed to.
    if (own.agentId !== null && (await desktop.getOnboardingSeen())) return { kind: 'needless' };
    const staged = await stageOnboardingBot(own, {
      session,
      beginMarkSeen() {
        const accountSlot = session.accountSlot.get();
        return () => desktop.setOnboardingSeen({ seen: true, accountSlot });
      },
      isAccountOnboarded: async () =>
        roster.snapshots.get().agents.rows.length > 0 || (await desktop.getOnboardingSeen()),
      reserveBot: provisioner.reserve,
    });
    if (staged.kind === 'already-onboarded') return { kind: 'needless' };
    if (staged.kind === 'failed') throw staged.error;
    if (staged.kind !== 'staged') return { kind: 'failed' };
    const result = await provisioner.provision({ ...staged, ...facts });
    if (result.kind === 'failed') throw result.error;
    if (result.kind === 'account-changed') return { kind: 'failed' };
    // Should that fail, the next start does it.
    reportOutcome('first-bot', mainAgent.setMainAgent(result.agentId));
    return { kind: 'made', agentId: result.agentId };
  }

  /**
   * Every open window shows the first steps to the user who signs in, but only one Bot may be made. So the windows take
   * turns, and the next one finds the account marked. Signing out gives the turn away, since an answer may never come.
   */
  function attemptInTurn(own: StagingState, facts: FirstBotFacts): Promise<FirstBot> {
    const accountSlot = session.accountSlot.get();
    const account = session.accountScope();
    const { promise, resolve, reject } = Promise.withResolvers<FirstBot>();
    const make = async () => {
      const result: FirstBot = own === staging ? await attempt(own, facts) : { kind: 'failed' };
      resolve(result);
      if (result.kind === 'made') await desktop.setOnboardingSeen({ seen: true, accountSlot });
    };
    const left = new Promise<void>((end) => onAbort(account, end));
    navigator.locks.request(`first-bot/${accountSlot}`, () => Promise.race([make(), left])).catch(reject);
    return promise;
  }

  return {
    snapshots: state,
    make(facts) {
      const own = staging;
      if (state.get().kind === 'making') return;
      state.set({ kind: 'making' });
      const settle = (result: FirstBot) => {
        own.isRunning = false;
        if (own === staging) state.set(result);
      };
      attemptInTurn(own, facts).then(settle, (error: unknown) => {
        captureError(error, { area: 'first-bot', level: 'warning' });
        settle({ kind: 'failed' });
      });
    },
    reset() {
      staging = unstaged();
      state.set({ kind: 'none' });
    },
    dispose: provisioner.dispose,
  };
}

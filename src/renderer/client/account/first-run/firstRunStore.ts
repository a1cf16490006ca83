import { type CellView, createCell } from '../../../../foundation/resources/cell.ts';
import { batch } from '../../../../foundation/resources/flushScheduler.ts';
import { createStaleGuard } from '../../../../foundation/tasks/staleGuard.ts';
import { reportOutcome } from '../../../platform/errorReports.ts';
import type { Reports } from '../../telemetry/reports.ts';
import type { DesktopClient } from '../../transport/desktopClient.ts';
import type { CoordinatorSource } from '../../transport/source.ts';
import type { DeviceOnboardedFlag } from './deviceOnboarded.ts';
import { probeFirstRunGate } from './probe.ts';
import {
  BEFORE_FIRST_RUN,
  type FirstRunEvent,
  type FirstRunState,
  type GateEntry,
  reduceFirstRun,
} from './firstRunState.ts';

export type FirstRunPhase =
  | { kind: 'checking' | 'probing' | 'shell' | 'failed' }
  /** `isSignedIn` is true only once it is known that the user who signed in is new. */
  | { kind: 'onboarding'; entry: GateEntry; isSignedIn: boolean };

type OnboardingReports = Pick<
  Reports,
  'reportOnboardingStep' | 'reportOnboardingCompleted' | 'reportOnboardingAttribution'
>;

/** Decides whether the window shows the sign-in, the onboarding or the shell. */
export interface FirstRunStore extends OnboardingReports {
  snapshots: CellView<FirstRunPhase>;
  onboardingFinished: CellView<boolean>;
  onboardedThisSession: CellView<boolean>;
  /** Begins the check, and repeats it after a failure. */
  connect(): void;
  forceOnboarding(): void;
  /** Moves to the shell at once, and marks account and computer in the background. */
  completeOnboarding(): void;
  /** `moved`: another account has signed in meanwhile, and nothing was noted. */
  markOnboardingSeen(): Promise<'noted' | 'moved'>;
  restartOnboarding(): Promise<void>;
  /** Wakes the box, and says whether it answers. */
  probeBox(): Promise<boolean>;
  /** Who is signed in from now on. */
  noteAccount(accountSlot: string | null): void;
  /** The account has Bots, so nobody has to wait for the probe. */
  noteHasAgents(): void;
  noteReconnect(): void;
  dispose(): void;
}

export interface FirstRunDeps {
  desktop: Pick<DesktopClient, 'getOnboardingSeen' | 'setOnboardingSeen'>;
  source: Pick<CoordinatorSource, 'countAgents'>;
  device: DeviceOnboardedFlag;
  reports: OnboardingReports;
}

function phaseOf(state: FirstRunState): FirstRunPhase {
  switch (state.kind) {
    case 'idle':
      return { kind: 'checking' };
    case 'checking':
      return { kind: state.probe === 'roster' ? 'probing' : 'checking' };
    case 'gate':
      return {
        kind: 'onboarding',
        entry: state.entry,
        isSignedIn: state.signedIn === true && !state.isProbing,
      };
    default:
      return { kind: state.kind };
  }
}

export function createFirstRunStore({ desktop, source, device, reports }: FirstRunDeps): FirstRunStore {
  let state = BEFORE_FIRST_RUN;
  /** Undefined until it is known who is signed in. */
  let accountSlot: string | null | undefined;
  const snapshots = createCell(phaseOf(state), { name: 'first-run' });
  const onboardingFinished = createCell(false, { name: 'onboarding-finished' });
  const onboardedThisSession = createCell(false, { name: 'onboarded-this-session' });
  const probes = createStaleGuard();

  const dispatch = (...events: FirstRunEvent[]) => {
    const before = state;
    state = events.reduce(reduceFirstRun, state);
    snapshots.set(phaseOf(state));
    // Without an account there is nothing to find out, and the sign-in page waits for no call.
    if (state.resolveSeq > before.resolveSeq && accountSlot) reportOutcome('first-run', probe(accountSlot));
  };
  const setSeen = (seen: boolean, slot = accountSlot ?? null) =>
    desktop.setOnboardingSeen({ seen, accountSlot: slot });

  async function probe(slot: string) {
    const isStale = probes.supersede();
    const result = await probeFirstRunGate({
      isOnboardingSeen: () => desktop.getOnboardingSeen(),
      isSignedIn: async () => accountSlot === slot,
      countAgents() {
        if (!isStale()) dispatch({ kind: 'gate-probing-roster' });
        return source.countAgents({ demand: 'background' });
      },
      markOnboardingSeen() {
        if (!isStale()) reportOutcome('first-run', setSeen(true, slot));
      },
      isDeviceOnboarded: device.isOnboarded,
    });
    if (isStale()) return;
    if (result.kind === 'unanswerable')
      return dispatch({ kind: 'gate-unanswerable', sessionFact: result.sessionFact });
    onboardingFinished.update((isFinished) => isFinished || result.onboardingFinished);
    dispatch({ kind: 'gate-landed', result });
  }

  const eventsOf = (before: string | null, slot: string | null): FirstRunEvent[] => {
    if (slot === null) return [{ kind: 'signed-out', accountSlot: before }];
    if (before !== null) return [{ kind: 'account-switched', arrival: { slot, switchedFrom: before } }];
    // Signing in at a gate asks for no probe by itself, and a returning user would stay there.
    return [{ kind: 'signed-in', accountSlot: slot }, { kind: 'reconnect' }];
  };
  const whenAccountIsKnown = (event: FirstRunEvent) => () => {
    if (accountSlot !== undefined) dispatch(event);
  };

  return {
    snapshots,
    onboardingFinished,
    onboardedThisSession,
    connect: whenAccountIsKnown({ kind: 'connect' }),
    noteReconnect: whenAccountIsKnown({ kind: 'reconnect' }),
    noteAccount(slot) {
      const before = accountSlot;
      if (slot === before) return;
      accountSlot = slot;
      probes.invalidate();
      batch(() => {
        onboardingFinished.set(false);
        onboardedThisSession.set(false);
        dispatch({ kind: 'connect' }, ...eventsOf(before ?? null, slot));
      });
    },
    noteHasAgents() {
      if (state.kind === 'checking' || state.kind === 'failed' || (state.kind === 'gate' && state.isProbing))
        dispatch({ kind: 'skip-onboarding', isSignedIn: Boolean(accountSlot) });
    },
    forceOnboarding: () => dispatch({ kind: 'force-onboarding' }),
    completeOnboarding() {
      if (state.kind !== 'gate' || !state.signedIn) return;
      probes.invalidate();
      batch(() => {
        onboardingFinished.set(true);
        onboardedThisSession.set(true);
        dispatch({ kind: 'complete-onboarding' });
      });
      device.markOnboarded();
      reportOutcome('first-run', setSeen(true));
    },
    markOnboardingSeen: () => setSeen(true),
    async restartOnboarding() {
      if ((await setSeen(false)) === 'moved') return;
      onboardingFinished.set(false);
      dispatch({ kind: 'force-onboarding' });
    },
    probeBox: () =>
      source.countAgents().then(
        () => true,
        () => false,
      ),
    reportOnboardingStep: reports.reportOnboardingStep,
    reportOnboardingCompleted: reports.reportOnboardingCompleted,
    reportOnboardingAttribution: reports.reportOnboardingAttribution,
    dispose: probes.invalidate,
  };
}

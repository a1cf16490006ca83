/*
 * Where the user stands between the start of a window and the shell.
 *
 * `idle` becomes `checking` on connect. A probe's result leads from there to a `gate` (sign-in, onboarding or setup),
 * to the `shell`, or to `failed`. Signing out leads to a gate from anywhere, a change of account back to `checking`.
 * Each rise of `resolveSeq` asks for a new probe, whose result comes back as an event.
 */
import type { FirstRunGate, ProbeResult } from './probe.ts';

export interface Arrival {
  slot: string | null;
  switchedFrom: string | null;
}

export interface GateEntry {
  kind: Exclude<FirstRunGate, 'shell'>;
}

interface Common {
  resolveSeq: number;
  arrival: Arrival | null;
}

interface AtGate extends Common {
  kind: 'gate';
  entry: GateEntry;
  forced: boolean;
  signedIn: boolean | null;
  /** Somebody has just signed in here, and may have Bots. */
  isProbing: boolean;
  slot: string | null;
  /** The shell that `slot` left by signing out, and gets back without a probe. */
  owedShell: { provisional: boolean } | null;
}
type Checking = Common & { kind: 'checking'; probe: 'desktop' | 'roster' };
type InShell = Common & { kind: 'shell'; provisional: boolean };

export type FirstRunState = (Common & { kind: 'idle' | 'failed' }) | Checking | AtGate | InShell;

type Landed = Extract<ProbeResult, { kind: 'landed' }>;

export type FirstRunEvent =
  | { kind: 'connect' | 'reconnect' | 'gate-probing-roster' | 'force-onboarding' | 'complete-onboarding' }
  | { kind: 'gate-landed'; result: Landed }
  | { kind: 'gate-unanswerable'; sessionFact: boolean | null }
  | { kind: 'signed-out' | 'signed-in'; accountSlot: string | null }
  | { kind: 'account-switched'; arrival: Arrival }
  | { kind: 'skip-onboarding'; isSignedIn: boolean };

export const BEFORE_FIRST_RUN: FirstRunState = { kind: 'idle', resolveSeq: 0, arrival: null };

export function reduceFirstRun(state: FirstRunState, event: FirstRunEvent): FirstRunState {
  if (state.kind !== 'idle' && event.kind === 'account-switched') return checkAgain(state, event.arrival);
  switch (state.kind) {
    case 'idle':
      if (event.kind === 'connect') return checkAgain(state);
      return event.kind === 'force-onboarding' ? forceOnboarding(state) : state;
    case 'checking':
      return whileChecking(state, event);
    case 'gate':
      return atGate(state, event);
    case 'shell':
      return inShell(state, event);
    case 'failed':
      return afterFailure(state, event);
  }
}

const probeAgain = <State extends Common>(state: State): State => ({
  ...state,
  resolveSeq: state.resolveSeq + 1,
});

const checkAgain = ({ resolveSeq, arrival: before }: Common, arrival = before): Checking => ({
  kind: 'checking',
  probe: 'desktop',
  resolveSeq: resolveSeq + 1,
  arrival,
});

const landInShell = ({ resolveSeq, arrival }: Common, provisional = false): InShell => ({
  kind: 'shell',
  provisional,
  resolveSeq,
  arrival: provisional ? arrival : null,
});

const landAtGate = ({ resolveSeq, arrival }: Common, fields: Partial<AtGate>): AtGate => ({
  kind: 'gate',
  entry: { kind: 'sign-in' },
  forced: false,
  signedIn: false,
  isProbing: false,
  slot: null,
  owedShell: null,
  resolveSeq,
  arrival,
  ...fields,
});

const landAsProbed = (state: Common, { gate, sessionFact, provisional }: Landed): FirstRunState =>
  gate === 'shell' && sessionFact === true
    ? landInShell(state, provisional)
    : landAtGate(state, {
        entry: { kind: gate === 'shell' ? 'sign-in' : gate },
        signedIn: sessionFact,
        slot: state.arrival?.slot ?? null,
      });

const forceOnboarding = (state: Common, fields: Partial<AtGate> = {}): AtGate =>
  landAtGate(state, { ...fields, entry: { kind: 'onboarding' }, forced: true });

const arrivalWith = ({ arrival }: Common, slot: string | null): Arrival | null =>
  slot === null ? arrival : { slot, switchedFrom: arrival?.switchedFrom ?? null };

function whileChecking(state: Checking, event: FirstRunEvent): FirstRunState {
  switch (event.kind) {
    case 'reconnect':
      return probeAgain(state);
    case 'gate-landed':
      return landAsProbed(state, event.result);
    case 'gate-probing-roster':
      return { ...state, probe: 'roster' };
    case 'gate-unanswerable':
      return { kind: 'failed', resolveSeq: state.resolveSeq, arrival: state.arrival };
    case 'signed-out':
      return landAtGate(state, { slot: event.accountSlot });
    case 'signed-in':
      return { ...probeAgain(state), arrival: arrivalWith(state, event.accountSlot) };
    case 'force-onboarding':
      return forceOnboarding(probeAgain(state), { slot: state.arrival?.slot ?? null });
    case 'skip-onboarding':
      return event.isSignedIn ? landInShell(state) : state;
    default:
      return state;
  }
}

function atGate(state: AtGate, event: FirstRunEvent): FirstRunState {
  const { forced, signedIn, slot, owedShell } = state;
  switch (event.kind) {
    case 'connect':
      return state.resolveSeq === 0 ? probeAgain(state) : state;
    case 'reconnect':
      return probeAgain(state);
    case 'gate-landed': {
      const { gate, sessionFact, provisional } = event.result;
      const isAdmitted = !forced && gate === 'shell' && sessionFact === true && signedIn !== false;
      return isAdmitted
        ? landInShell(state, provisional)
        : { ...state, signedIn: sessionFact ?? signedIn, isProbing: false };
    }
    case 'gate-unanswerable':
      return { ...state, signedIn: event.sessionFact ?? signedIn, isProbing: false };
    case 'signed-out':
      return {
        ...state,
        forced: false,
        signedIn: false,
        isProbing: false,
        slot: event.accountSlot,
        owedShell: event.accountSlot === slot ? owedShell : null,
        arrival: null,
      };
    case 'signed-in':
      return signInAtGate(state, event.accountSlot);
    case 'force-onboarding':
      return forceOnboarding(probeAgain(state), { signedIn, slot });
    case 'skip-onboarding':
      return event.isSignedIn || signedIn ? landInShell(state) : { ...state, forced: false };
    case 'complete-onboarding':
      return signedIn ? landInShell(state) : state;
    default:
      return state;
  }
}

function signInAtGate(state: AtGate, slot: string | null): FirstRunState {
  if (slot === null) return { ...state, signedIn: true };
  if (slot === state.slot && state.owedShell) return landInShell(state, state.owedShell.provisional);
  if (state.slot !== null && slot !== state.slot) return checkAgain(state, { slot, switchedFrom: null });
  return { ...state, signedIn: true, isProbing: true, slot };
}

function inShell(state: InShell, event: FirstRunEvent): FirstRunState {
  const { provisional } = state;
  switch (event.kind) {
    case 'connect':
    case 'reconnect':
      return provisional ? probeAgain(state) : state;
    case 'gate-landed': {
      const { result } = event;
      return provisional && result.sessionFact && !result.provisional ? landAsProbed(state, result) : state;
    }
    case 'signed-out':
      return landAtGate(state, { slot: event.accountSlot, owedShell: { provisional } });
    case 'force-onboarding':
      return forceOnboarding(state, { signedIn: true });
    default:
      return state;
  }
}

function afterFailure(state: FirstRunState, event: FirstRunEvent): FirstRunState {
  switch (event.kind) {
    case 'connect':
    case 'reconnect':
      return checkAgain(state);
    case 'signed-in':
      return checkAgain(state, arrivalWith(state, event.accountSlot));
    case 'signed-out':
      return landAtGate(state, { slot: event.accountSlot });
    case 'force-onboarding':
      return forceOnboarding(probeAgain(state));
    case 'skip-onboarding':
      return event.isSignedIn ? landInShell(state) : state;
    default:
      return state;
  }
}

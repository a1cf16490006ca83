import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { Clock, Handle } from '../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import type { FirstRunPhase } from '../account/first-run/firstRunStore.ts';
import type { BootState } from '../root/accountChange.ts';

type Report = ArgsOf<'reportSigninGate'>;

export interface GateFacts {
  /** Null until it is known. */
  isSignedIn: boolean | null;
  phase: FirstRunPhase;
  boot: BootState['status'];
}

const STALLED_MS = 15_000;
const UNANSWERED_MS = 30_000;

function gateOf({ phase, boot }: GateFacts) {
  if (phase.kind === 'onboarding') return phase.isSignedIn ? 'onboarding' : 'signed_out';
  if (phase.kind === 'failed' || boot === 'failed') return 'unanswerable';
  return phase.kind === 'shell' && boot === 'ready' ? 'signed_in' : null;
}

function stallOf({ isSignedIn, phase }: GateFacts) {
  if (isSignedIn === null) return 'auth_status';
  return phase.kind === 'shell' ? 'account_restore' : 'first_run';
}

/**
 * Tells where a window lands when it starts, or what keeps it from landing; and how the account answers when it is
 * asked whether its user is new.
 */
export function createSignInGateReports({ report, clock }: { report(what: Report): void; clock: Clock }) {
  let facts: GateFacts | null = null;
  let hasLanded = false;
  const stall = createDelayPolicy({ name: 'sign-in-gate-stall', delayMs: STALLED_MS, clock }).arm(() => {
    if (facts) report({ stall: stallOf(facts), signedIn: facts.isSignedIn });
  });
  const patience = createDelayPolicy({ name: 'account-consult', delayMs: UNANSWERED_MS, clock });
  let question: { timer: Handle; isGivenUp: boolean } | null = null;

  const ask = () => {
    const timer = patience.arm(() => {
      if (question) question.isGivenUp = true;
      report({ consult: 'timeout' });
    });
    question = { timer, isGivenUp: false };
  };
  const followQuestion = ({ phase: { kind }, isSignedIn }: GateFacts) => {
    if (kind === 'probing') return question ?? ask();
    if (!question) return;
    const { timer, isGivenUp } = question;
    question = null;
    timer.dispose();
    // If the user has signed out meanwhile, the question no longer counts.
    if (!isGivenUp && isSignedIn && kind !== 'checking')
      report({ consult: kind === 'failed' ? 'failed' : 'answered' });
  };

  return (next: GateFacts) => {
    facts = next;
    followQuestion(next);
    const gate = gateOf(next);
    if (hasLanded || gate === null) return;
    hasLanded = true;
    stall.dispose();
    report({ gate });
  };
}

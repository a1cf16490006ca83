import { ClientError } from '../../../../foundation/resources/clientFailure.ts';
import { isRefusedFailure } from '../../reads/failureKinds.ts';
import { failureCodes } from '../../transport/failureCodes.ts';

export type FirstRunGate = 'sign-in' | 'onboarding' | 'setup' | 'shell';

/** `sessionFact`: whether somebody is signed in; null when that couldn't be learned. */
export type ProbeResult = { sessionFact: boolean | null } & (
  | {
      kind: 'landed';
      gate: FirstRunGate;
      /** Whether the shell shows although the user's Bots couldn't be counted. */
      provisional: boolean;
      onboardingFinished: boolean;
    }
  | { kind: 'unanswerable'; cause: 'seen-probe' | 'agent-probe' }
);

export interface ProbeDeps {
  isOnboardingSeen(): Promise<boolean>;
  isSignedIn(): Promise<boolean>;
  countAgents(): Promise<number>;
  markOnboardingSeen(): void;
  isDeviceOnboarded(): Promise<boolean>;
}

/** The shell has words for each of these, and a way out. */
const isBoxOutOfReach = (error: unknown) =>
  error instanceof ClientError &&
  (error.failure.code === failureCodes.transport || isRefusedFailure(error.failure));

/** Finds out where the user lands. */
export async function probeFirstRunGate(deps: ProbeDeps): Promise<ProbeResult> {
  const [seen, session] = await Promise.allSettled([deps.isOnboardingSeen(), deps.isSignedIn()]);
  const sessionFact = session.status === 'fulfilled' ? session.value : null;
  if (seen.status === 'rejected') return { kind: 'unanswerable', sessionFact, cause: 'seen-probe' };

  const landed = { kind: 'landed', sessionFact, provisional: false, onboardingFinished: seen.value } as const;
  if (!sessionFact) return { ...landed, gate: seen.value ? 'sign-in' : 'onboarding' };
  if (seen.value) return { ...landed, gate: 'shell' };

  let agentCount;
  try {
    agentCount = await deps.countAgents();
  } catch (error) {
    if (isBoxOutOfReach(error)) return { ...landed, gate: 'shell', provisional: true };
    return { kind: 'unanswerable', sessionFact, cause: 'agent-probe' };
  }
  if (agentCount === 0) return { ...landed, gate: (await deps.isDeviceOnboarded()) ? 'setup' : 'onboarding' };
  deps.markOnboardingSeen();
  return { ...landed, gate: 'shell', onboardingFinished: true };
}

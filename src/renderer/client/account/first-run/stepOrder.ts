import type { GateEntry } from './firstRunState.ts';

const INTRODUCTION = ['meet', 'computer-demo', 'jobs'] as const;
const QUESTIONS = ['role', 'connect', 'attribution'] as const;
/** These steps have no screen of their own, so the user never gets to them. A run still keeps what belongs to them. */
const WITHOUT_SCREEN = ['tools', 'create'] as const;
const ORDER = ['landing', ...INTRODUCTION, ...QUESTIONS, ...WITHOUT_SCREEN, 'hand-off'] as const;

export type OnboardingStep = (typeof ORDER)[number];

export interface StepOptions {
  isSignedIn: boolean;
  entry: GateEntry['kind'];
  shows: Readonly<Record<(typeof QUESTIONS)[number], boolean>>;
}

/** The steps of the first run, in order. On a computer that knows the app, nobody needs an introduction. */
export function stepsOf({ isSignedIn, entry, shows }: StepOptions): readonly OnboardingStep[] {
  if (!isSignedIn) return ['landing'];
  if (entry === 'setup') return ['hand-off'];
  return [...INTRODUCTION, ...QUESTIONS.filter((question) => shows[question]), 'hand-off'];
}

/** The step itself, or the next one if it is no longer part of the run. */
export function normalizeStep(step: OnboardingStep, options: StepOptions): OnboardingStep {
  const steps = stepsOf(options);
  const isAhead = (other: OnboardingStep) => ORDER.indexOf(other) >= ORDER.indexOf(step);
  return steps.find(isAhead) ?? steps.at(-1) ?? 'landing';
}

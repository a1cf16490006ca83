import type { GateEntry } from './firstRunState.ts';

const INTRODUCTION = ['meet', 'computer-demo', 'jobs'] as const;
const QUESTIONS = ['role', 'connect', 'attribution'] as const;
/** A run keeps what belongs to them, but they have no screen of their own, so no way leads over them. */
const WITHOUT_SCREEN = ['tools', 'create'] as const;
const ORDER = ['landing', ...INTRODUCTION, ...QUESTIONS, ...WITHOUT_SCREEN, 'hand-off'] as const;

export type OnboardingStep = (typeof ORDER)[number];

export interface StepOptions {
  isSignedIn: boolean;
  entry: GateEntry['kind'];
  shows: Readonly<Record<(typeof QUESTIONS)[number], boolean>>;
}

/** The way through the first run. Who comes to a computer that knows the app needs no introduction. */
export function stepsOf({ isSignedIn, entry, shows }: StepOptions): readonly OnboardingStep[] {
  if (!isSignedIn) return ['landing'];
  if (entry === 'setup') return ['hand-off'];
  return [...INTRODUCTION, ...QUESTIONS.filter((question) => shows[question]), 'hand-off'];
}

/** Where somebody stands. A step that has fallen out of the way leads to the next one on it. */
export function normalizeStep(step: OnboardingStep, options: StepOptions): OnboardingStep {
  const steps = stepsOf(options);
  const isAhead = (other: OnboardingStep) => ORDER.indexOf(other) >= ORDER.indexOf(step);
  return steps.find(isAhead) ?? steps.at(-1) ?? 'landing';
}

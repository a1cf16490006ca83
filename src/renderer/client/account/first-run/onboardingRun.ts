import {
  ATTRIBUTION_SOURCES,
  DAILY_TOOLS,
  ONBOARDING_ROLES,
} from '../../../../contracts/host/reportValues.ts';
import type { AvatarShape } from '../../../../foundation/model/bots/avatarShapes.ts';
import { type CellView, createCell } from '../../../../foundation/resources/cell.ts';
import { reportOutcome } from '../../../platform/errorReports.ts';
import type { BotColor } from '../../../platform/mascot/design/colors.ts';
import type { ExperimentsStore } from '../../experiments/experiments.ts';
import type { DesktopClient } from '../../transport/desktopClient.ts';
import type { FirstRunStore } from './firstRunStore.ts';
import { ONBOARDING_BOT } from './onboardingBot.ts';
import { normalizeStep, type OnboardingStep, type StepOptions, stepsOf } from './stepOrder.ts';

export type OnboardingRole = (typeof ONBOARDING_ROLES)[number];
export type AttributionSource = (typeof ATTRIBUTION_SOURCES)[number];
export type DailyTool = (typeof DAILY_TOOLS)[number];

/** How the first Bot is to look. */
export interface OnboardingDraft {
  color: BotColor;
  shape: AvatarShape;
}

/** One person's way through the first run, with their answers. */
export interface OnboardingRun {
  /** The account that it belongs to. Null until somebody signs in. */
  author: string | null;
  step: OnboardingStep;
  role: OnboardingRole | null;
  attribution: AttributionSource | null;
  /** Shuffled for each run, since people like to take the first. */
  attributionOrder: readonly AttributionSource[];
  attributionReported: boolean;
  dailyTools: readonly DailyTool[];
  draft: OnboardingDraft;
}

export interface OnboardingRunSnapshot extends OnboardingRun {
  /** All that this run leads through. */
  steps: readonly OnboardingStep[];
}

export interface OnboardingRunStore {
  snapshots: CellView<OnboardingRunSnapshot>;
  /** Both take the step that the user leaves, so that a second press does nothing. */
  advance(from: OnboardingStep): void;
  goBack(from: OnboardingStep): void;
  chooseRole(role: OnboardingRole): void;
  chooseAttribution(source: AttributionSource): void;
  chooseDailyTools(tools: readonly DailyTool[]): void;
  editDraft(draft: OnboardingDraft): void;
  noteAccount(accountSlot: string | null): void;
  dispose(): void;
}

const EMPTY_DRAFT: OnboardingDraft = {
  color: ONBOARDING_BOT.avatarColor,
  shape: ONBOARDING_BOT.avatarShape,
};

const ATTRIBUTION_GATE = 'tamb_onboarding_attribution';

interface Runs {
  current: OnboardingRun;
  /** The run of an account that is signed out. */
  parked: OnboardingRun | null;
}

/** A user who signs out and in again goes on where they were. Nobody goes on with somebody else's answers. */
function rekeyOnboardingRun(
  { current, parked }: Runs,
  accountSlot: string | null,
  freshRun: (author: string | null) => OnboardingRun,
): Runs {
  if (current.author === accountSlot) return { current, parked };
  if (accountSlot === null) return { current: freshRun(null), parked: current };
  if (current.author !== null) return { current: freshRun(accountSlot), parked: null };
  if (parked?.author === accountSlot) return { current: parked, parked: null };
  return { current: { ...current, author: accountSlot }, parked: null };
}

function mixed(random: () => number): AttributionSource[] {
  const rest: AttributionSource[] = ATTRIBUTION_SOURCES.filter((source) => source !== 'other');
  const order: AttributionSource[] = [];
  while (rest.length > 0) order.push(...rest.splice(Math.floor(random() * rest.length), 1));
  return [...order, 'other'];
}

export function createOnboardingRunStore({
  firstRun,
  experiments,
  desktop,
  random = Math.random,
}: {
  firstRun: Pick<FirstRunStore, 'snapshots' | 'reportOnboardingStep' | 'reportOnboardingAttribution'>;
  experiments: Pick<ExperimentsStore, 'snapshots' | 'logGateExposure'>;
  desktop: Pick<
    DesktopClient,
    'logOnboardingJobRoleExperimentExposure' | 'logOnboardingConnectorStepExperimentExposure'
  >;
  random?: () => number;
}): OnboardingRunStore {
  const freshRun = (author: string | null): OnboardingRun => ({
    author,
    step: 'landing',
    role: null,
    attribution: null,
    attributionOrder: mixed(random),
    attributionReported: false,
    dailyTools: [],
    draft: EMPTY_DRAFT,
  });
  let runs: Runs = { current: freshRun(null), parked: null };

  const shown = (): OnboardingRunSnapshot => {
    const phase = firstRun.snapshots.get();
    const known = experiments.snapshots.get();
    const options: StepOptions = {
      isSignedIn: phase.kind === 'onboarding' && phase.isSignedIn,
      entry: phase.kind === 'onboarding' ? phase.entry.kind : 'sign-in',
      shows: {
        role: known?.onboardingJobRoleEnabled === true,
        connect: known?.onboardingConnectorStepEnabled === true,
        attribution: known?.featureGates[ATTRIBUTION_GATE] === true,
      },
    };
    const { current } = runs;
    return { ...current, step: normalizeStep(current.step, options), steps: stepsOf(options) };
  };
  const snapshots = createCell(shown(), { name: 'onboarding-run' });
  const publish = () => snapshots.set(shown());
  const change = (fields: Partial<OnboardingRun>) => {
    runs = { ...runs, current: { ...runs.current, ...fields } };
    publish();
  };

  function move(from: OnboardingStep, by: 1 | -1) {
    const { step, steps } = shown();
    const stepIndex = steps.indexOf(from) + by;
    const next = steps[stepIndex];
    if (step !== from || next === undefined) return;
    firstRun.reportOnboardingStep({ step: next, stepIndex, direction: by === 1 ? 'forward' : 'back' });
    change({ step: next });
  }

  /** Called when the introduction ends, where it first shows which questions there are. */
  function noteExposures() {
    reportOutcome('onboarding', desktop.logOnboardingJobRoleExperimentExposure());
    reportOutcome('onboarding', desktop.logOnboardingConnectorStepExperimentExposure());
    experiments.logGateExposure(ATTRIBUTION_GATE);
  }

  function reportAttribution() {
    const { attribution: source, attributionOrder, attributionReported } = runs.current;
    if (attributionReported) return;
    const sourcePosition = source ? attributionOrder.indexOf(source) + 1 : 0;
    firstRun.reportOnboardingAttribution(source ? { source, sourcePosition } : {});
    change({ attributionReported: true });
  }

  // A user who is shown around again later begins at the start.
  const followFirstRun = () => {
    const { author, step } = runs.current;
    if (firstRun.snapshots.get().kind === 'shell' && step !== 'landing')
      runs = { current: freshRun(author), parked: null };
    publish();
  };
  const stops = [firstRun.snapshots.subscribe(followFirstRun), experiments.snapshots.subscribe(publish)];

  return {
    snapshots,
    advance(from) {
      if (from === 'jobs') noteExposures();
      if (from === 'attribution') reportAttribution();
      move(from, 1);
    },
    goBack: (from) => move(from, -1),
    chooseRole: (role) => change({ role }),
    chooseAttribution: (attribution) => change({ attribution }),
    chooseDailyTools: (tools) => change({ dailyTools: DAILY_TOOLS.filter((tool) => tools.includes(tool)) }),
    editDraft: (draft) => change({ draft }),
    noteAccount(accountSlot) {
      runs = rekeyOnboardingRun(runs, accountSlot, freshRun);
      publish();
    },
    dispose: () => stops.forEach((stop) => stop()),
  };
}

import {
  ATTRIBUTION_SOURCES,
  DAILY_TOOLS,
  ONBOARDING_DIRECTIONS,
  ONBOARDING_ROLES,
  ONBOARDING_STEPS,
} from '../../reportValues.ts';
import { report, shapedBy } from '../reportShape.ts';
import { flag, member, nullable, optional, positive, whole } from '../rules.ts';

const LAST_STEP_INDEX = 16;
const dailyTool = member(DAILY_TOOLS);

export const onboardingStepReport = report(
  { step: member(ONBOARDING_STEPS), stepIndex: whole, direction: member(ONBOARDING_DIRECTIONS) },
  { where: ({ stepIndex }) => stepIndex <= LAST_STEP_INDEX },
);

export const onboardingCompletedReport = report({
  role: optional(member(ONBOARDING_ROLES)),
  tools: (value): value is readonly (typeof DAILY_TOOLS)[number][] =>
    Array.isArray(value) && value.length <= DAILY_TOOLS.length && value.every(dailyTool),
});

export const onboardingAttributionReport = report(
  { source: optional(member(ATTRIBUTION_SOURCES)), sourcePosition: optional(positive) },
  {
    where: ({ source, sourcePosition = 0 }) =>
      (source === undefined) === (sourcePosition === 0) && sourcePosition <= ATTRIBUTION_SOURCES.length,
  },
);

const bootGate = report({ gate: member(['signed_in', 'signed_out', 'onboarding', 'unanswerable']) });
const bootStall = report({
  stall: member(['auth_status', 'first_run', 'account_restore']),
  signedIn: nullable(flag),
});
const accountConsult = report({ consult: member(['answered', 'failed', 'timeout']) });

export const signinGateReport = shapedBy((value) => {
  if (typeof value.gate === 'string') return bootGate;
  return typeof value.stall === 'string' ? bootStall : accountConsult;
});

export const memoryImportActionReport = report({
  action: member(['shown', 'start_import', 'completed', 'failed', 'dismissed']),
});

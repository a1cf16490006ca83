import { type EventTable, id, number, token } from '../eventFields.ts';

export const ONBOARDING_STEP_EVENT = 'tamb.onboarding.step';
export const ONBOARDING_COMPLETED_EVENT = 'tamb.onboarding.completed';
export const ONBOARDING_ATTRIBUTION_EVENT = 'tamb.onboarding.attribution';
export const MEMORY_IMPORT_ACTION_EVENT = 'tamb.memory_import.action';
export const SIDEBAR_ACTION_EVENT = 'tamb.sidebar.action';

export const onboardingEvents = {
  [ONBOARDING_STEP_EVENT]: { step: token, step_index: number, direction: token },
  // The names of all chosen tools stand in one text, which may be longer than a token.
  [ONBOARDING_COMPLETED_EVENT]: { role: token, tools: id },
  [ONBOARDING_ATTRIBUTION_EVENT]: { source: token, source_position: number },
  [MEMORY_IMPORT_ACTION_EVENT]: { action: token },
  [SIDEBAR_ACTION_EVENT]: { action: token, entrypoint: token },
} as const satisfies EventTable;

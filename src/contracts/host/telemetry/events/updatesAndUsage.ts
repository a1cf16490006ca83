import { errorClass, errorTags, type EventTable, id, number, token, version } from '../eventFields.ts';
import { flag } from '../rules.ts';

export const UPDATE_OUTCOME_EVENT = 'tamb.update.outcome';
export const UPDATE_CHECK_EVENT = 'tamb.update.check';
export const UPDATE_PROMPT_EVENT = 'tamb.update.prompt';
export const UPDATE_APPLY_EVENT = 'tamb.update.apply';
export const USAGE_WARNING_EVENT = 'tamb.usage_warning';
export const FLIGHTS_BOOK_ON_CLICK_EVENT = 'tamb.flights.book_on_click';
export const SHOPPING_CARD_ACTION_EVENT = 'tamb.shopping_card.action';

export const updateAndUsageEvents = {
  [UPDATE_OUTCOME_EVENT]: { outcome: token, phase: token, target_version: version, error_class: errorClass },
  [UPDATE_CHECK_EVENT]: {
    action: token,
    check_seq: number,
    trigger: token,
    track: token,
    result: token,
    cause: token,
    error_class: errorClass,
    direction: token,
    target_version: version,
    duration_ms: number,
    staged_version: version,
    staged_age_ms: number,
    flags_age_ms: number,
    ...errorTags,
  },
  [UPDATE_PROMPT_EVENT]: { surface: token, action: token, kind: token, target_version: version },
  [UPDATE_APPLY_EVENT]: {
    outcome: token,
    mechanism: token,
    target_version: version,
    from_version: version,
    trigger: token,
    phase: token,
    duration_ms: number,
    relaunch_gap_ms: number,
    superseding_version: version,
    attempt: number,
    quit_for_update: flag,
    shipit_job_present: flag,
    ...errorTags,
  },
  [USAGE_WARNING_EVENT]: { action: token, threshold_percent: number, policy: token },
  [FLIGHTS_BOOK_ON_CLICK_EVENT]: { surface: token, link: token, checkout: token },
  [SHOPPING_CARD_ACTION_EVENT]: { action: token, surface: token, agent_id: id },
} as const satisfies EventTable;

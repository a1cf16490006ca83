import { isOneOf } from '../../validate/records.ts';

/** The code that the host refuses a team pick with. The refusal's text is the reason. */
export const TEAM_PICK_REFUSED = 'team-pick/refused';

const REASONS = ['not-a-member', 'closed', 'superseded', 'departed', 'failed'] as const;

export interface TeamPickRefusal {
  reason: (typeof REASONS)[number];
}

export const parseTeamPickRefusal = (text: string): TeamPickRefusal | null =>
  isOneOf(REASONS, text) ? { reason: text } : null;

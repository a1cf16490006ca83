import type { EnforcingTeam } from '../../foundation/model/accounts/enforcingTeam.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';

/** Why the user may not reach the box at all. */
export type CoordinatorFailureMetadata =
  | { kind: 'box-blocked'; reason: string; display: { title: string; detail: string } | null }
  | { kind: 'no-storage'; info: { enforcingTeams: EnforcingTeam[] } }
  | { kind: 'access-denied' }
  | { kind: 'tamb-access-denied' };

const LONGEST_REASON = 200;
const LONGEST_DISPLAY_TEXT = 400;
const MOST_TEAMS = 25;

export function parseFailureMetadata(value: unknown): CoordinatorFailureMetadata | undefined {
  if (!isUnknownRecord(value)) return undefined;
  switch (value.kind) {
    case 'box-blocked': {
      const { reason } = value;
      const display = value.display === null ? null : parseDisplay(value.display);
      if (typeof reason !== 'string' || reason.length > LONGEST_REASON || display === undefined)
        return undefined;
      return { kind: 'box-blocked', reason, display };
    }
    case 'no-storage': {
      const listed = isUnknownRecord(value.info) ? value.info.enforcingTeams : undefined;
      if (!Array.isArray(listed) || listed.length > MOST_TEAMS) return undefined;
      const enforcingTeams = listed.map(parseTeam).filter((team) => team !== undefined);
      if (enforcingTeams.length < listed.length) return undefined;
      return { kind: 'no-storage', info: { enforcingTeams } };
    }
    case 'access-denied':
    case 'tamb-access-denied':
      return { kind: value.kind };
    default:
      return undefined;
  }
}

function parseDisplay(value: unknown) {
  if (!isUnknownRecord(value)) return undefined;
  const { title, detail } = value;
  return isDisplayText(title) && isDisplayText(detail) ? { title, detail } : undefined;
}

function parseTeam(value: unknown): EnforcingTeam | undefined {
  if (!isUnknownRecord(value)) return undefined;
  const { teamId, teamName, teamSlug } = value;
  if (!Number.isSafeInteger(teamId) || (teamId as number) < 1) return undefined;
  if (!isName(teamName) || !(teamSlug === null || isName(teamSlug))) return undefined;
  return { teamId: teamId as number, teamName, teamSlug };
}

const isName = (value: unknown): value is string =>
  typeof value === 'string' && value.length >= 1 && value.length <= LONGEST_DISPLAY_TEXT;

/** The window shows the text as it is. */
const isDisplayText = (value: unknown): value is string => isName(value) && !/\p{Cc}/u.test(value);

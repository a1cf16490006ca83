import { isUnknownRecord } from '../../../foundation/validate/records.ts';

/** A warning that the user has put away. */
export interface UsageWarningDismissal {
  thresholdPercent: number;
  /** How much was used by then. */
  dismissedAtPercent: number;
  nextResetMs: number | null;
  teamId: number | null;
}

const isNumberOrNull = (value: unknown): value is number | null =>
  value === null || typeof value === 'number';

export function parseUsageWarningDismissal(value: unknown): UsageWarningDismissal | null {
  if (!isUnknownRecord(value)) return null;
  const { thresholdPercent, dismissedAtPercent, nextResetMs, teamId = null } = value;
  const isThreshold = typeof thresholdPercent === 'number' && thresholdPercent > 0 && thresholdPercent < 100;
  if (!isThreshold || !Number.isFinite(dismissedAtPercent)) return null;
  if (!isNumberOrNull(nextResetMs) || !isNumberOrNull(teamId)) return null;
  return { thresholdPercent, dismissedAtPercent: dismissedAtPercent as number, nextResetMs, teamId };
}

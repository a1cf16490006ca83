import type { UnreadAnchor } from '../../../contracts/coordinator/tailPage.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';

export function parseUnreadAnchor(value: unknown): UnreadAnchor | null {
  if (!isUnknownRecord(value)) return null;
  const { kind, entryId, seq, newerRows } = value;
  if (kind === 'none') return { kind };
  if (kind !== 'at' || typeof entryId !== 'string' || entryId === '') return null;
  if (typeof newerRows !== 'number' || !Number.isInteger(newerRows) || newerRows < 0) return null;
  if (seq === undefined) return { kind, entryId, newerRows };
  return typeof seq === 'number' && Number.isFinite(seq) ? { kind, entryId, seq, newerRows } : null;
}

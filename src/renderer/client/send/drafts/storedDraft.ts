import { isUnknownRecord } from '../../../../foundation/validate/records.ts';

export interface Draft {
  /** The same from its first letter on, until it is sent or emptied. */
  id: string;
  prompt: string;
}

/** A slot as it is kept: what is being written, and what came back unsent. */
export const storedDraftOf = ({ id, prompt }: Draft) => ({
  draft: { prompt, attachments: [] },
  draftId: id,
  contentId: id,
  recovery: null,
});

export function parseStoredDraft(value: unknown): Draft | null {
  if (!isUnknownRecord(value) || !isUnknownRecord(value.draft)) return null;
  const [id, { prompt }] = [value.draftId, value.draft];
  return typeof id === 'string' && typeof prompt === 'string' ? { id, prompt } : null;
}

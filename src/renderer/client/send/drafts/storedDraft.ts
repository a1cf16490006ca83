import { isUnknownRecord } from '../../../../foundation/validate/records.ts';

/** A slot as it is kept: what is being written, and what came back unsent. */
export const draftOfPrompt = (prompt: string, id: string) => ({
  draft: { prompt, attachments: [] },
  draftId: id,
  contentId: id,
  recovery: null,
});

export function parseStoredPrompt(value: unknown): string | null {
  if (!isUnknownRecord(value) || !isUnknownRecord(value.draft)) return null;
  return typeof value.draft.prompt === 'string' ? value.draft.prompt : null;
}

import { structuralEquals } from '../../../../foundation/resources/structuralEquals.ts';
import {
  type ComposerDraft,
  composerDraftOf,
  contentOf,
  hasContent,
  isEmptyDraft,
  joinDrafts,
  noContent,
  replyTargetOf,
} from './composerDraft.ts';

export interface DraftSnapshot {
  draft: ComposerDraft | null;
  /** A prompt that came back unsent while the composer held something else. */
  recovery: ComposerDraft | null;
}

/** One composer's state. `draftId` changes with every edit, `contentId` only with text and files. */
export interface DraftSlot extends DraftSnapshot {
  draftId: string | null;
  contentId: string | null;
}

export type SlotChange = (slot: DraftSlot) => DraftSlot;

export interface DraftIds {
  draftId: string;
  contentId?: string;
}

export const emptySlot: DraftSlot = { draft: null, draftId: null, contentId: null, recovery: null };

export const isEmptySlot = ({ draft, recovery }: DraftSlot): boolean => draft === null && recovery === null;

export const withoutDraft = ({ recovery }: DraftSlot): DraftSlot => ({ ...emptySlot, recovery });

export function withDraft(slot: DraftSlot, given: ComposerDraft): DraftSlot {
  const draft = composerDraftOf(given);
  if (isEmptyDraft(draft)) return withoutDraft(slot);
  if (structuralEquals(draft, slot.draft)) return slot;
  const draftId = crypto.randomUUID();
  const isSameContent = slot.draft !== null && structuralEquals(contentOf(slot.draft), contentOf(draft));
  return { draft, draftId, contentId: (isSameContent && slot.contentId) || draftId, recovery: slot.recovery };
}

/** Whether `joined` already has all of the prompt. */
const isWithin = ({ prompt, attachments }: ComposerDraft, joined: ComposerDraft): boolean =>
  (prompt === '' || `\n\n${joined.prompt}\n\n`.includes(`\n\n${prompt}\n\n`)) &&
  attachments.every(({ path }) => joined.attachments.some((file) => file.path === path));

/**
 * An earlier recovery is the only copy of its text, so the new one joins it. Two windows may each bring back the same
 * prompt, and another prompt may have joined it in between.
 */
export function withRecovery(slot: DraftSlot, given: ComposerDraft): DraftSlot {
  const unsent = composerDraftOf(given);
  if (slot.recovery && isWithin(unsent, slot.recovery)) return slot;
  return { ...slot, recovery: slot.recovery ? joinDrafts(slot.recovery, unsent) : unsent };
}

export const isFree = ({ draft }: DraftSnapshot): boolean =>
  draft === null || (!hasContent(draft) && draft.replyToId === undefined);

/** An unsent prompt is the draft again, or waits as the recovery. It keeps the ids by which its send knows it. */
export function withReturned(slot: DraftSlot, unsent: ComposerDraft, ids?: DraftIds): DraftSlot {
  // Another window has given it back already.
  if (ids && slot.draftId === ids.draftId) return slot;
  if (!isFree(slot)) return withRecovery(slot, unsent);
  const returned = withDraft(slot, unsent);
  if (!ids || !returned.draft) return returned;
  return { ...returned, draftId: ids.draftId, contentId: ids.contentId ?? ids.draftId };
}

/** A reply target that was chosen after the send, or in another session, belongs to the next prompt. */
export function withoutConsumed(slot: DraftSlot, ids: DraftIds, sessionId?: string): DraftSlot {
  const { draft } = slot;
  const isSameDraft = slot.draftId === ids.draftId;
  if (!draft || (!isSameDraft && slot.contentId !== ids.contentId)) return slot;
  const repliesElsewhere = sessionId !== undefined && (draft.replySessionId ?? sessionId) !== sessionId;
  return isSameDraft && !repliesElsewhere
    ? withoutDraft(slot)
    : withDraft(slot, { ...noContent, ...replyTargetOf(draft) });
}

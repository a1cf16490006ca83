import { parentOfSession } from '../../../../foundation/model/bots/sessionIds.ts';
import type { ComposerDraft } from './composerDraft.ts';
import { withDraft } from './draftSlot.ts';
import { agentIdOfSlot } from './slotKeys.ts';
import type { SlotTable } from './slotTable.ts';

/** The target's session. Null: the conversation is loaded and doesn't hold it. Undefined: not known yet. */
export type ResolveReplySessionId = (slotKey: string, replyToId: string) => string | null | undefined;

export interface ReplyTargetUpkeep {
  invalidateReplyTargets(agentId: string, gone: { sessionId: string; entryIds: ReadonlySet<string> }): void;
  /** With `whole`, these are all the entries of that session. Without, targets learn their sessions. */
  reconcileReplyTargets(
    agentId: string,
    whole?: { sessionId: string; presentIds: ReadonlySet<string> },
  ): void;
}

/** The text stays. Without its target, a fork has nothing to branch from. */
const withoutTarget = ({ prompt, richText, attachments, taskId }: ComposerDraft): ComposerDraft => ({
  prompt,
  richText,
  attachments,
  taskId,
});

/** A target whose session is known stays while it is merely outside the loaded window. */
export function withResolvedTarget(
  slotKey: string,
  draft: ComposerDraft,
  resolve: ResolveReplySessionId,
): ComposerDraft {
  if (draft.replyToId === undefined || draft.replySessionId !== undefined) return draft;
  const replySessionId = resolve(slotKey, draft.replyToId);
  if (replySessionId === undefined) return draft;
  return replySessionId === null ? withoutTarget(draft) : { ...draft, replySessionId };
}

export function createReplyTargetUpkeep(table: SlotTable, resolve: ResolveReplySessionId): ReplyTargetUpkeep {
  const revise = (agentId: string, revised: (draft: ComposerDraft, slotKey: string) => ComposerDraft) => {
    for (const slotKey of table.keys()) {
      const { draft } = table.get(slotKey);
      if (draft?.replyToId === undefined || agentIdOfSlot(slotKey) !== agentId) continue;
      const next = revised(draft, slotKey);
      if (next !== draft) table.change(slotKey, (slot) => withDraft(slot, next));
    }
  };
  const dropGone = (agentId: string, sessionId: string, isGone: (entryId: string) => boolean) =>
    revise(agentId, (draft) =>
      draft.replySessionId !== undefined &&
      parentOfSession(draft.replySessionId) === sessionId &&
      isGone(draft.replyToId ?? '')
        ? withoutTarget(draft)
        : draft,
    );
  return {
    invalidateReplyTargets: (agentId, { sessionId, entryIds }) =>
      dropGone(agentId, sessionId, (entryId) => entryIds.has(entryId)),
    reconcileReplyTargets(agentId, whole) {
      if (whole) dropGone(agentId, whole.sessionId, (entryId) => !whole.presentIds.has(entryId));
      else revise(agentId, (draft, slotKey) => withResolvedTarget(slotKey, draft, resolve));
    },
  };
}

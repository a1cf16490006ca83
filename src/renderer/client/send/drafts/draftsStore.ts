import type { Clock } from '../../../../foundation/clock.ts';
import type { CellView } from '../../../../foundation/resources/cell.ts';
import { structuralEquals } from '../../../../foundation/resources/structuralEquals.ts';
import type { SliceRegistry } from '../../persistence/sliceRegistry.ts';
import {
  type ComposerDraft,
  composerDraftOf,
  type DraftContent,
  hasContent,
  isEmptyDraft,
  joinDrafts,
  replyTargetOf,
} from './composerDraft.ts';
import {
  type DraftIds,
  type DraftSnapshot,
  isFree,
  withDraft,
  withoutConsumed,
  withoutDraft,
  withRecovery,
  withReturned,
} from './draftSlot.ts';
import {
  createReplyTargetUpkeep,
  type ReplyTargetUpkeep,
  type ResolveReplySessionId,
  withResolvedTarget,
} from './replyTargets.ts';
import { isNeverStored, NEW_CHAT_SLOT_KEY } from './slotKeys.ts';
import { createSlotTable } from './slotTable.ts';
import { sharePromptFromOutside, type PromptFromOutside } from './promptFromOutside.ts';

export interface DraftIdentity extends DraftIds {
  /** The slot key, which for a Bot's main composer is its id. */
  agentId: string;
}

export interface DraftCopies {
  consumed?: DraftIds;
  sessionId: string;
  recovery?: ComposerDraft;
}

/** What the user has written and not sent yet, for each composer under its slot key. */
export interface DraftsStore extends ReplyTargetUpkeep, PromptFromOutside {
  snapshotsFor(slotKey: string): CellView<DraftSnapshot>;
  hasUnsentDraft(slotKey: string): boolean;
  /** For keystrokes: written after a pause. Files and reply target stay. */
  setDraftText(slotKey: string, text: Pick<ComposerDraft, 'prompt' | 'richText'>): void;
  /** The reply target stays. */
  setDraftContent(slotKey: string, content: DraftContent): void;
  setDraft(slotKey: string, draft: ComposerDraft): void;
  clearDraft(slotKey: string): void;
  identifyDraft(of: { agentId: string; draft: ComposerDraft }): DraftIdentity | null;
  clearDraftIfCurrent(consumed: DraftIdentity, send?: { sessionId?: string }): void;
  recoverDraft(slotKey: string, unsent: ComposerDraft): void;
  /** Makes the recovery the draft, in one write, if the composer is free for it. */
  takeUpRecovery(slotKey: string): void;
  clearRecovery(slotKey: string): void;
  /** Resolves once it is stored. That account needn't be the one that is signed in. */
  updateAccountDraft(change: {
    accountSlot: string;
    slotKey: string;
    update(draft: ComposerDraft | null): ComposerDraft;
  }): Promise<void>;

  /**
   * Empties the composer at once. A copy of its text, with this id, leaves the storage only when `keep` has stored the
   * text. If that fails, it is the draft again.
   */
  handOver(slotKey: string, sent: ComposerDraft, copyId: string, keep: () => Promise<void>): Promise<void>;
  /** Resolves once the unsent prompt is stored as the slot's draft or, if there is another, as its recovery. */
  giveBack(
    to: { accountSlot: string; slotKey: string },
    unsent: ComposerDraft,
    ids?: DraftIds,
    how?: { isRefused?: boolean },
  ): Promise<void>;
  /**
   * Begins the next prompt with `typed`, if a refused one came back to the composer too recently to be seen. The
   * refused one then waits as the recovery.
   */
  writeBeside(slotKey: string, typed: string): boolean;
  /** A crash may have left a journaled prompt here too: as the draft that it was, or as the recovery it was to become. */
  dropCopies(of: { accountSlot: string; slotKey: string }, copies: DraftCopies): Promise<void>;

  /** Writes at once what was typed a moment ago. */
  commitTyping(): void;
  /**
   * The page or its account ends, and with it the composers of Bots that are still being made. Their words go to the new
   * chat, from where a Bot that is made after all still gets them.
   */
  keepForNewChat(): void;
  /** Resolves when every write asked for so far has ended. */
  settled(): Promise<void>;
  restore(accountSlot: string | null): Promise<void>;
  reset(): void;
  dispose(): void;
}

/** A user who goes on writing this soon after a prompt was refused means the next one. */
const UNSEEN_MS = 1500;

export interface DraftsStoreDeps {
  registry: SliceRegistry;
  clock: Clock;
  resolveReplySessionId: ResolveReplySessionId;
}

export function createDraftsStore({ resolveReplySessionId, ...deps }: DraftsStoreDeps): DraftsStore {
  const table = createSlotTable(deps);
  const { filledFromOutside, noteFilledFromOutside, dispose: forgetStrangers } = sharePromptFromOutside();
  const { get, change, changeIn, snapshotsFor, commitTyping, settled, restore } = table;
  /** The last refused prompt that came back into an empty composer. */
  let refused: { draft: ComposerDraft | null; atMs: number } | undefined;
  const resolved = (slotKey: string, draft: ComposerDraft) =>
    withResolvedTarget(slotKey, draft, resolveReplySessionId);
  const setDraft = (slotKey: string, draft: ComposerDraft) =>
    change(slotKey, (slot) => withDraft(slot, resolved(slotKey, draft)));
  const keepForNewChat = () => {
    for (const slotKey of table.keys().filter(isNeverStored)) {
      const { draft } = get(slotKey);
      if (!draft || !hasContent(draft)) continue;
      const { draft: there } = get(NEW_CHAT_SLOT_KEY);
      setDraft(NEW_CHAT_SLOT_KEY, there && hasContent(there) ? joinDrafts(there, draft) : draft);
      change(slotKey, withoutDraft);
    }
  };

  return {
    ...createReplyTargetUpkeep(table, resolveReplySessionId),
    filledFromOutside,
    noteFilledFromOutside,
    snapshotsFor,
    hasUnsentDraft(slotKey) {
      const { draft } = get(slotKey);
      return draft !== null && hasContent(draft);
    },
    setDraftText(slotKey, { prompt, richText }) {
      const { draft: before } = get(slotKey);
      const typed = { prompt, richText, attachments: before?.attachments ?? [], ...replyTargetOf(before) };
      if (isEmptyDraft(typed)) {
        if (before) change(slotKey, withoutDraft);
        return;
      }
      const isMoreThanText =
        !table.isTypingIn(slotKey) && (before?.isFork || resolved(slotKey, typed) !== typed);
      if (isMoreThanText) setDraft(slotKey, typed);
      else if (prompt !== before?.prompt || (richText ?? '') !== (before.richText ?? ''))
        change(slotKey, (slot) => withDraft(slot, typed), { isTyping: true });
    },
    setDraftContent: (slotKey, { prompt, richText, attachments }) =>
      setDraft(slotKey, { prompt, richText, attachments, ...replyTargetOf(get(slotKey).draft) }),
    setDraft,
    clearDraft: (slotKey) => change(slotKey, withoutDraft),
    identifyDraft({ agentId, draft }) {
      const { draft: held, draftId, contentId } = get(agentId);
      if (draftId === null || !structuralEquals(held, composerDraftOf(draft))) return null;
      return { agentId, draftId, contentId: contentId ?? draftId };
    },
    clearDraftIfCurrent: ({ agentId, ...ids }, { sessionId } = {}) =>
      change(agentId, (slot) => withoutConsumed(slot, ids, sessionId)),
    recoverDraft: (slotKey, unsent) =>
      change(slotKey, (slot) => withRecovery(slot, unsent), { isReturn: true }),
    takeUpRecovery: (slotKey) =>
      change(slotKey, (slot) =>
        slot.recovery && isFree(slot) ? withDraft({ ...slot, recovery: null }, slot.recovery) : slot,
      ),
    clearRecovery: (slotKey) =>
      change(slotKey, (slot) => (slot.recovery ? { ...slot, recovery: null } : slot)),
    updateAccountDraft: ({ accountSlot, slotKey, update }) =>
      changeIn(accountSlot, slotKey, (slot) => withDraft(slot, update(slot.draft))),

    handOver(slotKey, sent, copyId, keep) {
      const ids = { draftId: copyId, contentId: copyId };
      const left = withoutDraft(get(slotKey));
      return table.handOver(slotKey, {
        leaving: { ...left, ...ids, draft: composerDraftOf(sent) },
        left,
        keep,
        undo: (slot) => withReturned(slot, sent, ids),
      });
    },
    giveBack: (
      { accountSlot, slotKey },
      unsent,
      ids = { draftId: crypto.randomUUID() },
      { isRefused = false } = {},
    ) =>
      changeIn(
        accountSlot,
        slotKey,
        (slot) => {
          const next = withReturned(slot, unsent, ids);
          if (isRefused && next.draft !== slot.draft)
            refused = { draft: next.draft, atMs: deps.clock.monotonicNow() };
          return next;
        },
        { isReturn: true },
      ),
    writeBeside(slotKey, typed) {
      const { draft } = get(slotKey);
      const isUnseen =
        draft !== null && draft === refused?.draft && deps.clock.monotonicNow() - refused.atMs < UNSEEN_MS;
      if (isUnseen)
        change(slotKey, (slot) => withDraft(withRecovery(slot, draft), { prompt: typed, attachments: [] }));
      return isUnseen;
    },
    dropCopies: ({ accountSlot, slotKey }, { consumed, sessionId, recovery }) =>
      changeIn(accountSlot, slotKey, (slot) => {
        const left = consumed ? withoutConsumed(slot, consumed, sessionId) : slot;
        return recovery && structuralEquals(left.recovery, recovery) ? { ...left, recovery: null } : left;
      }),

    commitTyping,
    keepForNewChat,
    settled,
    restore,
    reset() {
      keepForNewChat();
      table.reset();
    },
    dispose() {
      forgetStrangers();
      table.dispose();
    },
  };
}

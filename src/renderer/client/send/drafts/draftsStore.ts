import type { Clock } from '../../../../foundation/clock.ts';
import { type Cell, type CellView, createCell } from '../../../../foundation/resources/cell.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import { createTimerSlot } from '../../../../foundation/timing/timerSlot.ts';
import { captureError } from '../../../platform/errorReports.ts';
import type { SliceRegistry } from '../../persistence/sliceRegistry.ts';
import { createSerialQueue } from '../../serialQueue.ts';
import { parseStoredDraft, storedDraftOf } from './storedDraft.ts';

/** What the user has written and not sent yet. Each composer has a place of its own, for a chat the Bot's id. */
export interface DraftsStore {
  snapshotsFor(slotKey: string): CellView<string>;
  setDraftText(slotKey: string, prompt: string): void;
  /** Empties the place for a prompt that goes out, and names the draft that it was. */
  takeDraft(slotKey: string): string | undefined;
  /** The draft is kept as a prompt from now on, and must not come back beside it. */
  noteSent(draftId: string): void;
  /** Writes at once what was typed a moment ago. */
  commitTyping(): void;
  restore(accountSlot: string | null): Promise<void>;
  reset(): void;
  dispose(): void;
}

const TYPING_MS = 400;

export function createDraftsStore({
  registry,
  clock,
}: {
  registry: SliceRegistry;
  clock: Clock;
}): DraftsStore {
  const slice = registry.register('composer-drafts');
  const writing = createSerialQueue('composer-drafts');
  const typing = createDelayPolicy({ name: 'composer-typing', delayMs: TYPING_MS, clock });
  const pause = createTimerSlot();
  const prompts = new Map<string, Cell<string>>();
  /** Of what stands in the places now. */
  const draftIds = new Map<string, string>();
  const sentIds = new Set<string>();
  const unsaved = new Set<string>();
  const editedSinceRestore = new Set<string>();
  let accountSlot: string | null = null;

  const cellOf = (slotKey: string) => {
    const known = prompts.get(slotKey) ?? createCell('', { name: 'composer-draft' });
    prompts.set(slotKey, known);
    return known;
  };
  const commitTyping = () => {
    pause.clear();
    const of = accountSlot;
    for (const slotKey of unsaved) {
      const [id, prompt] = [draftIds.get(slotKey), cellOf(slotKey).get()];
      writing.post(() =>
        id === undefined
          ? slice.removeSub(of, slotKey)
          : slice.writeSub(of, slotKey, storedDraftOf({ id, prompt })),
      );
    }
    unsaved.clear();
  };
  const setDraftText = (slotKey: string, prompt: string) => {
    const cell = cellOf(slotKey);
    if (accountSlot === null || cell.get() === prompt) return;
    cell.set(prompt);
    if (prompt === '') draftIds.delete(slotKey);
    else if (!draftIds.has(slotKey)) draftIds.set(slotKey, crypto.randomUUID());
    editedSinceRestore.add(slotKey);
    if (unsaved.size === 0) pause.arm(typing.arm(commitTyping));
    unsaved.add(slotKey);
  };

  return {
    snapshotsFor: cellOf,
    setDraftText,
    takeDraft(slotKey) {
      const id = draftIds.get(slotKey);
      setDraftText(slotKey, '');
      return id;
    },
    noteSent(draftId) {
      sentIds.add(draftId);
      // After a crash, it may have been restored before the prompt was.
      for (const [slotKey, id] of draftIds) if (id === draftId) setDraftText(slotKey, '');
      commitTyping();
    },
    commitTyping,
    async restore(slot) {
      accountSlot = slot;
      if (slot === null) return;
      await writing.settled();
      try {
        for (const slotKey of await slice.listSubKeys(slot)) {
          const read = await slice.readSub(slot, slotKey);
          if (accountSlot !== slot) return;
          if (read.kind !== 'envelope') continue;
          const draft = parseStoredDraft(read.envelope.value);
          read.receipt.classify(draft === null ? 'corrupt' : 'ok');
          if (draft === null || editedSinceRestore.has(slotKey)) continue;
          if (sentIds.has(draft.id)) {
            writing.post(() => slice.removeSub(slot, slotKey));
            continue;
          }
          draftIds.set(slotKey, draft.id);
          cellOf(slotKey).set(draft.prompt);
        }
      } catch (error) {
        // They are still there, for the next start.
        captureError(error, { area: 'composer-drafts', level: 'warning' });
      }
    },
    reset() {
      commitTyping();
      accountSlot = null;
      editedSinceRestore.clear();
      draftIds.clear();
      sentIds.clear();
      for (const cell of prompts.values()) cell.set('');
    },
    dispose() {
      commitTyping();
      pause.dispose();
    },
  };
}

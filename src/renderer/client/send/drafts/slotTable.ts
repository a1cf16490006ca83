import type { Clock } from '../../../../foundation/clock.ts';
import { type Cell, type CellView, createCell } from '../../../../foundation/resources/cell.ts';
import { batch } from '../../../../foundation/resources/flushScheduler.ts';
import { createTaskQueue } from '../../../../foundation/tasks/taskQueue.ts';
import { createKeyedTtlPolicy } from '../../../../foundation/timing/keyedTtl.ts';
import { reportOutcome } from '../../../platform/errorReports.ts';
import type { SliceRegistry } from '../../persistence/sliceRegistry.ts';
import { type AccountRecord, createAccountRecord, flushAccount, writeSlot } from './accountRecord.ts';
import { type DraftSlot, type DraftSnapshot, emptySlot, isEmptySlot } from './draftSlot.ts';
import { noteUnreadable, readDrafts, readSlot } from './readDrafts.ts';
import { type DraftNews, shareDrafts } from './sharedDrafts.ts';
import { isSessionOnly } from './slotKeys.ts';

type SlotChange = (slot: DraftSlot) => DraftSlot;

const TYPING_MS = 400;
const emptySnapshot: DraftSnapshot = { draft: null, recovery: null };
const idOf = ({ draftId }: DraftSlot) => draftId ?? '';

export type SlotTable = ReturnType<typeof createSlotTable>;

/**
 * The slots in memory, and their way to the storage. A change is published at once. It is written by the next flush
 * of the account that it was made in; typing first waits in a buffer. All writes run on one writer, in order. The
 * other windows hear of it at once.
 */
export function createSlotTable({ registry, clock }: { registry: SliceRegistry; clock: Clock }) {
  const slice = registry.register('composer-drafts');
  const writer = createTaskQueue();
  const typingExpiry = createKeyedTtlPolicy({ name: 'composer-typing', ttlMs: TYPING_MS, clock });
  const slots = new Map<string, DraftSlot>();
  const cells = new Map<string, Cell<DraftSnapshot>>();
  let current: AccountRecord | null = null;
  let typing: {
    slotKey: string;
    account: AccountRecord;
    state: DraftSlot;
    expiry: { dispose(): void };
  } | null = null;
  let isDisposed = false;

  const get = (slotKey: string) => slots.get(slotKey) ?? emptySlot;
  const snapshotOf = (state: DraftSlot): DraftSnapshot =>
    isEmptySlot(state) ? emptySnapshot : { draft: state.draft, recovery: state.recovery };
  const show = (slotKey: string, state: DraftSlot) => {
    if (isEmptySlot(state)) slots.delete(slotKey);
    else slots.set(slotKey, state);
    cells.get(slotKey)?.set(snapshotOf(state));
  };

  const queueFlush = (account: AccountRecord) => {
    if (account.queued) return;
    account.queued = true;
    const flushed = writer.run(() => {
      if (account === current) commitTyping();
      account.queued = false;
      return flushAccount(account, slice);
    });
    reportOutcome('composer-drafts', flushed);
  };
  function commitTyping() {
    if (!typing) return;
    const { slotKey, account, state, expiry } = typing;
    typing = null;
    expiry.dispose();
    account.dirty.set(slotKey, state);
    queueFlush(account);
  }

  const tellWindows = ({ slot: accountSlot, revisions }: AccountRecord, slotKey: string) =>
    windows.tell({
      accountSlot,
      changed: { slotKey, revision: revisions.get(slotKey) ?? 1, slot: get(slotKey) },
    });
  /** The window that made the change stores it. */
  const hearWindow = ({ accountSlot, changed }: DraftNews) => {
    const account = current;
    if (account?.slot !== accountSlot) return;
    if (!changed) {
      for (const slotKey of account.revisions.keys()) tellWindows(account, slotKey);
      return;
    }
    const { slotKey, revision, slot } = changed;
    const own = account.revisions.get(slotKey) ?? 0;
    // When two windows change a draft at the same moment, both keep the same version.
    const isNewer = revision === own ? idOf(slot) > idOf(get(slotKey)) : revision > own;
    if (!isNewer) return;
    account.revisions.set(slotKey, revision);
    account.tombstones.delete(slotKey);
    if (typing?.slotKey === slotKey) {
      typing.expiry.dispose();
      typing = null;
    }
    account.heard.add(slotKey);
    // A prompt that is being handed over here is still to be written, and would stay in the storage. And what a window
    // hears as it opens may be the change of one that has ended.
    if (account.handOvers.has(slotKey) || account.afterRestore) account.dirty.set(slotKey, slot);
    else account.dirty.delete(slotKey);
    show(slotKey, slot);
  };
  const windows = shareDrafts(hearWindow);

  const change = (slotKey: string, changed: SlotChange, { isTyping = false } = {}) => {
    if (isDisposed || slotKey === '') return;
    const state = changed(get(slotKey));
    if (state === get(slotKey)) return;
    const account = isSessionOnly(slotKey) ? null : current;
    if (account) {
      account.revisions.set(slotKey, (account.revisions.get(slotKey) ?? 0) + 1);
      account.heard.delete(slotKey);
      if (!isTyping || typing?.slotKey !== slotKey) commitTyping();
      if (isTyping) {
        typing = {
          slotKey,
          account,
          state,
          expiry: typing?.expiry ?? typingExpiry.arm('typing', commitTyping),
        };
      } else {
        account.dirty.set(slotKey, state);
        queueFlush(account);
      }
    }
    show(slotKey, state);
    if (account) tellWindows(account, slotKey);
  };

  /**
   * Resolves once the change is stored, under that account, whoever is signed in. So is what it has found here, if that
   * was another window's to store.
   */
  const changeIn = async (accountSlot: string, slotKey: string, changed: SlotChange): Promise<void> => {
    const account = current;
    if (account?.slot === accountSlot) {
      const { afterRestore } = account;
      if (afterRestore) {
        await new Promise<void>((resolve) => afterRestore.push(resolve));
        return changeIn(accountSlot, slotKey, changed);
      }
      change(slotKey, changed);
      return writer.run(async () => {
        const isBehind = account === current && account.heard.has(slotKey);
        const state = account.dirty.get(slotKey) ?? (isBehind ? get(slotKey) : undefined);
        if (state) await writeSlot(account, slice, slotKey, state);
      });
    }
    if (isSessionOnly(slotKey)) return;
    const isWritten = await writer.run(async () => {
      if (current?.slot === accountSlot) return false;
      await slice.writeSub(accountSlot, slotKey, changed(await readSlot(slice, accountSlot, slotKey)));
      return true;
    });
    if (!isWritten) await changeIn(accountSlot, slotKey, changed);
  };

  /** Shows `left` at once, but the storage holds `leaving` until `keep` has it. */
  const handOver = async (
    slotKey: string,
    move: { leaving: DraftSlot; left: DraftSlot; keep(): Promise<void>; undo: SlotChange },
  ): Promise<void> => {
    const account = isSessionOnly(slotKey) ? null : current;
    const countBy = (step: number) => {
      const count = (account?.handOvers.get(slotKey) ?? 0) + step;
      if (count === 0) account?.handOvers.delete(slotKey);
      else account?.handOvers.set(slotKey, count);
    };
    countBy(1);
    const handedOver = writer.run(async () => {
      try {
        // An older version of the draft has another id, and would come back beside its prompt after a crash.
        if (account) await writeSlot(account, slice, slotKey, move.leaving).catch(noteUnreadable);
        await move.keep();
      } catch (error) {
        if (account && account !== current)
          account.dirty.set(slotKey, move.undo(account.dirty.get(slotKey) ?? move.left));
        else change(slotKey, move.undo);
        throw error;
      } finally {
        countBy(-1);
        if (account) queueFlush(account);
      }
    });
    change(slotKey, () => move.left);
    await handedOver;
  };

  const settle = (account: AccountRecord) => {
    queueFlush(account);
    const waiting = account.afterRestore ?? [];
    account.afterRestore = null;
    for (const resume of waiting) resume();
  };
  const leaveAccount = () => {
    commitTyping();
    const left = current;
    current = null;
    if (left) settle(left);
  };
  /** A write may queue another. */
  const settled = async () => {
    await writer.settled();
    await writer.settled();
  };

  return {
    get,
    keys: () => [...slots.keys()],
    isTypingIn: (slotKey: string) => typing?.slotKey === slotKey,
    snapshotsFor(slotKey: string): CellView<DraftSnapshot> {
      const cell = cells.get(slotKey) ?? createCell(snapshotOf(get(slotKey)), { name: 'composer-draft' });
      cells.set(slotKey, cell);
      return cell;
    },
    change,
    changeIn,
    handOver,
    commitTyping,
    settled,
    async restore(accountSlot: string | null) {
      leaveAccount();
      if (accountSlot === null || isDisposed) return;
      const account = createAccountRecord(accountSlot);
      current = account;
      windows.tell({ accountSlot, changed: null });
      const isStale = () => account !== current;
      await settled();
      const restored = isStale() ? null : await readDrafts(account, slice, isStale).catch(noteUnreadable);
      if (isStale()) return;
      batch(() => {
        for (const [slotKey, state] of restored ?? [])
          if (!account.revisions.has(slotKey)) show(slotKey, state);
      });
      settle(account);
    },
    reset() {
      leaveAccount();
      batch(() => {
        for (const slotKey of slots.keys()) show(slotKey, emptySlot);
      });
    },
    dispose() {
      leaveAccount();
      isDisposed = true;
      windows.dispose();
    },
  };
}

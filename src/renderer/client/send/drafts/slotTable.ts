import type { Clock } from '../../../../foundation/clock.ts';
import { type Cell, type CellView, createCell } from '../../../../foundation/resources/cell.ts';
import { batch } from '../../../../foundation/resources/flushScheduler.ts';
import { structuralEquals } from '../../../../foundation/resources/structuralEquals.ts';
import { createTaskQueue } from '../../../../foundation/tasks/taskQueue.ts';
import { createKeyedTtlPolicy } from '../../../../foundation/timing/keyedTtl.ts';
import { reportOutcome } from '../../../platform/errorReports.ts';
import { createBackoffReader } from '../../reads/backoffReader.ts';
import type { SliceRegistry } from '../../persistence/sliceRegistry.ts';
import { type AccountRecord, createAccountRecord, flushAccount, writeSlot } from './accountRecord.ts';
import { type DraftSlot, type DraftSnapshot, emptySlot, isEmptySlot, type SlotChange } from './draftSlot.ts';
import { noteUnreadable, readDrafts, readSlot } from './readDrafts.ts';
import { type DraftNews, shareDrafts } from './sharedDrafts.ts';
import { isNeverStored } from './slotKeys.ts';

interface ChangeKind {
  isTyping?: boolean;
  /** The change brings a prompt back, and may be made twice. */
  isReturn?: boolean;
}

const TYPING_MS = 400;
/** By then, a prompt that another window has sent is in the journal. */
const HEARD_MS = 3000;
const emptySnapshot: DraftSnapshot = { draft: null, recovery: null };
/** Two windows with the same draft may each have got another prompt back beside it. */
const idOf = ({ draftId, recovery }: DraftSlot) =>
  [draftId, recovery?.prompt, ...(recovery?.attachments ?? []).map(({ path }) => path)].join(' ');

export type SlotTable = ReturnType<typeof createSlotTable>;

/**
 * The slots in memory, and their way to the storage. A change is published at once. It is written by the next flush
 * of the account that it was made in; typing first waits in a buffer. All writes run on one writer, in order. The
 * other windows hear of it at once.
 */
export function createSlotTable({ registry, clock }: { registry: SliceRegistry; clock: Clock }) {
  const slice = registry.register('composer-drafts');
  const writer = createTaskQueue();
  const pauses = createKeyedTtlPolicy({ name: 'composer-typing', ttlMs: TYPING_MS, clock });
  const calm = createKeyedTtlPolicy({ name: 'composer-heard', ttlMs: HEARD_MS, clock });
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
  /** Accounts whose last flush has failed. A full disk may have room again. */
  const unwritten = new Set<AccountRecord>();
  let flushing = 0;
  const retries = createBackoffReader({
    name: 'composer-drafts-retry',
    clock,
    facts: () => ({ isStale: unwritten.size > 0, isInFlight: flushing > 0 }),
    isOnline: () => true,
    retry() {
      for (const account of unwritten) {
        // Once an account is back, what its new record has read is newer.
        if (account !== current && account.slot === current?.slot) unwritten.delete(account);
        else queueFlush(account);
      }
    },
  });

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
    flushing++;
    const flushed = writer.run(async () => {
      if (account === current) commitTyping();
      account.queued = false;
      try {
        await flushAccount(account, slice);
        unwritten.delete(account);
      } catch (error) {
        unwritten.add(account);
        throw error;
      } finally {
        flushing--;
        retries.evaluate();
      }
    });
    reportOutcome('composer-drafts', flushed);
  };
  function commitTyping() {
    // A page that ends can't wait for the next attempt.
    if (current && unwritten.has(current)) queueFlush(current);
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
  /**
   * The storage may get the changes of two windows in another order than they were made. So each window also stores what
   * it hears, though later: the stored draft of a prompt that was just sent may be its only copy.
   */
  const hearWindow = ({ accountSlot, changed }: DraftNews) => {
    const account = current;
    if (account?.slot !== accountSlot) return;
    if (!changed) {
      for (const slotKey of account.revisions.keys()) tellWindows(account, slotKey);
      return;
    }
    const { slotKey, revision, slot } = changed;
    const own = account.revisions.get(slotKey) ?? 0;
    const returned = account.returned.get(slotKey);
    if (returned && revision === own && !structuralEquals(slot, get(slotKey)))
      pauses.arm(`returned ${slotKey}`, () => {
        if (account === current) change(slotKey, returned, { isReturn: true });
      });
    // When two windows change a draft at the same moment, both keep the same version.
    const isNewer = revision === own ? idOf(slot) > idOf(get(slotKey)) : revision > own;
    if (!isNewer) return;
    account.returned.delete(slotKey);
    account.revisions.set(slotKey, revision);
    account.tombstones.delete(slotKey);
    if (typing?.slotKey === slotKey) {
      typing.expiry.dispose();
      typing = null;
    }
    account.dirty.set(slotKey, slot);
    // A prompt that is being handed over here would stay in the storage.
    if (!account.handOvers.has(slotKey)) account.heard.add(slotKey);
    calm.arm('heard', () => {
      if (account !== current) return;
      account.heard.clear();
      queueFlush(account);
    });
    show(slotKey, slot);
  };
  const windows = shareDrafts(hearWindow);

  const change = (slotKey: string, changed: SlotChange, { isTyping, isReturn }: ChangeKind = {}) => {
    if (isDisposed || slotKey === '') return;
    const state = changed(get(slotKey));
    if (state === get(slotKey)) return;
    const account = isNeverStored(slotKey) ? null : current;
    if (account) {
      account.revisions.set(slotKey, (account.revisions.get(slotKey) ?? 0) + 1);
      account.heard.delete(slotKey);
      if (isReturn) account.returned.set(slotKey, changed);
      else account.returned.delete(slotKey);
      if (!isTyping || typing?.slotKey !== slotKey) commitTyping();
      if (isTyping) {
        typing = {
          slotKey,
          account,
          state,
          expiry: typing?.expiry ?? pauses.arm('typing', commitTyping),
        };
      } else {
        account.dirty.set(slotKey, state);
        queueFlush(account);
      }
    }
    show(slotKey, state);
    if (account) tellWindows(account, slotKey);
  };

  /** Resolves once the change is stored, under that account, whoever is signed in. */
  const changeIn = async (
    accountSlot: string,
    slotKey: string,
    changed: SlotChange,
    kind?: ChangeKind,
  ): Promise<void> => {
    const account = current;
    if (account?.slot === accountSlot) {
      const { afterRestore } = account;
      if (afterRestore) {
        await new Promise<void>((resolve) => afterRestore.push(resolve));
        return changeIn(accountSlot, slotKey, changed, kind);
      }
      change(slotKey, changed, kind);
      return writer.run(async () => {
        const state = account.dirty.get(slotKey);
        if (state) await writeSlot(account, slice, slotKey, state);
      });
    }
    if (isNeverStored(slotKey)) return;
    const isWritten = await writer.run(async () => {
      if (current?.slot === accountSlot) return false;
      await slice.writeSub(accountSlot, slotKey, changed(await readSlot(slice, accountSlot, slotKey)));
      return true;
    });
    if (!isWritten) await changeIn(accountSlot, slotKey, changed, kind);
  };

  /** Shows `left` at once, but the storage holds `leaving` until `keep` has it. */
  const handOver = async (
    slotKey: string,
    move: { leaving: DraftSlot; left: DraftSlot; keep(): Promise<void>; undo: SlotChange },
  ): Promise<void> => {
    const account = isNeverStored(slotKey) ? null : current;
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
        else change(slotKey, move.undo, { isReturn: true });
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
      retries.dispose();
      windows.dispose();
    },
  };
}

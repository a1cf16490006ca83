import type { SliceHandle } from '../../persistence/sliceRegistry.ts';
import { type DraftSlot, isEmptySlot, type SlotChange } from './draftSlot.ts';

/** What is still to be done in the storage of one account's drafts. */
export interface AccountRecord {
  readonly slot: string;
  readonly dirty: Map<string, DraftSlot>;
  /** Keys whose stored record is empty. It hides the key's entry in the legacy root until that is gone. */
  readonly tombstones: Set<string>;
  /** How often a key has changed since the restore, in all windows. The storage is behind for these. */
  readonly revisions: Map<string, number>;
  /** Keys whose last change another window has just made. It stores that first. */
  readonly heard: Set<string>;
  /**
   * The last change of a key, if it brought a prompt back. If another window has changed the key in the same moment,
   * the prompt comes back to that draft too.
   */
  readonly returned: Map<string, SlotChange>;
  /** How many prompts of a key are on their way into the journal. Till then the stored draft is their only copy. */
  readonly handOvers: Map<string, number>;
  /** Waiting for the restore to end; null once it has. */
  afterRestore: (() => void)[] | null;
  root: 'unresolved' | 'pending-removal' | 'none';
  /** A flush waits on the writer. */
  queued: boolean;
}

export const createAccountRecord = (slot: string): AccountRecord => ({
  slot,
  dirty: new Map(),
  tombstones: new Set(),
  revisions: new Map(),
  heard: new Set(),
  returned: new Map(),
  handOvers: new Map(),
  afterRestore: [],
  root: 'unresolved',
  queued: false,
});

/** Writes what is pending. What fails stays pending, and holds up nothing but the tidying. */
export async function flushAccount(account: AccountRecord, slice: SliceHandle): Promise<void> {
  const { slot, dirty, tombstones, heard, handOvers } = account;
  const writes = [...dirty].filter(([slotKey]) => !heard.has(slotKey) && !handOvers.has(slotKey));
  for (const [slotKey] of writes) dirty.delete(slotKey);
  const failures: unknown[] = [];
  for (const [slotKey, state] of writes) {
    try {
      await writeSlot(account, slice, slotKey, state);
    } catch (error) {
      failures.push(error);
      if (!dirty.has(slotKey)) dirty.set(slotKey, state);
    }
  }
  if (failures.length > 0) throw failures[0];

  if (account.root === 'pending-removal' && dirty.size === 0) {
    await slice.clear(slot);
    account.root = 'none';
  }
  if (account.root !== 'none') return;
  for (const slotKey of tombstones) {
    if (dirty.has(slotKey)) continue;
    await slice.removeSub(slot, slotKey);
    tombstones.delete(slotKey);
  }
}

export async function writeSlot(
  account: AccountRecord,
  slice: SliceHandle,
  slotKey: string,
  state: DraftSlot,
): Promise<void> {
  account.tombstones.delete(slotKey);
  if (isEmptySlot(state) && account.root === 'none') return slice.removeSub(account.slot, slotKey);
  await slice.writeSub(account.slot, slotKey, state);
  if (isEmptySlot(state)) account.tombstones.add(slotKey);
}

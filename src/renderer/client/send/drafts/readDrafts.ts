import { captureError } from '../../../platform/errorReports.ts';
import { sliceDescriptor } from '../../persistence/sliceKeys.ts';
import type { SliceHandle, SliceRead } from '../../persistence/sliceRegistry.ts';
import type { AccountRecord } from './accountRecord.ts';
import { type DraftSlot, emptySlot, isEmptySlot } from './draftSlot.ts';
import { parseDraftSlot, parseLegacyRoot } from './storedDraft.ts';

const READERS = 4;
const { schemaVersion } = sliceDescriptor('composer-drafts');

/** `none`: there is no record, or one of another version. */
function valueOf<T>(read: SliceRead, parse: (value: unknown) => T | null): T | 'none' | 'corrupt' {
  if (read.kind === 'corrupt') return 'corrupt';
  if (read.kind === 'absent' || read.envelope.schemaVersion !== schemaVersion) return 'none';
  const value = parse(read.envelope.value);
  read.receipt.classify(value === null ? 'corrupt' : 'ok');
  return value ?? 'corrupt';
}

export async function readSlot(slice: SliceHandle, accountSlot: string, slotKey: string): Promise<DraftSlot> {
  const stored = valueOf(await slice.readSub(accountSlot, slotKey), parseDraftSlot);
  return typeof stored === 'string' ? emptySlot : stored;
}

/** Gives the stored slots, and notes in the account's record what is to be mended or moved. */
export async function readDrafts(
  account: AccountRecord,
  slice: SliceHandle,
  isStale: () => boolean,
): Promise<Map<string, DraftSlot>> {
  const restored = new Map<string, DraftSlot>();
  const isWanted = (slotKey: string) => !isStale() && !account.revisions.has(slotKey);
  const keys = new Set(await slice.listSubKeys(account.slot));

  const unread = keys.values();
  const readOn = async () => {
    for (const slotKey of unread) {
      if (!isWanted(slotKey)) continue;
      const read = await slice.readSub(account.slot, slotKey).catch(noteUnreadable);
      if (!read || !isWanted(slotKey)) continue;
      const stored = valueOf(read, parseDraftSlot);
      if (stored === 'none') continue;
      if (stored === 'corrupt') account.dirty.set(slotKey, emptySlot);
      else if (isEmptySlot(stored)) account.tombstones.add(slotKey);
      else restored.set(slotKey, stored);
    }
  };
  await Promise.all(Array.from({ length: Math.min(READERS, keys.size) }, readOn));

  const rootRead = await slice.read(account.slot).catch(noteUnreadable);
  if (!rootRead || isStale()) return restored;
  const root = valueOf(rootRead, parseLegacyRoot);
  account.root = root === 'none' ? 'none' : 'pending-removal';
  for (const [slotKey, slot] of typeof root === 'string' ? [] : root) {
    if (keys.has(slotKey) || !isWanted(slotKey)) continue;
    restored.set(slotKey, slot);
    account.dirty.set(slotKey, slot);
  }
  return restored;
}

/** Reports a draft that can't be read. It stays where it is, for the next start. */
export function noteUnreadable(error: unknown): null {
  captureError(error, { area: 'composer-drafts', level: 'warning' });
  return null;
}

import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { captureError, reportOutcome } from '../../platform/errorReports.ts';
import { sliceDescriptor } from '../persistence/sliceKeys.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';
import { logicalNonceOf } from '../transcript/nonces.ts';
import { parsePlainSendRecord, parseSendRecord, type SendRecord } from './sendRecord.ts';

/** An entry for each prompt: windows send side by side, and a damaged or unreadable entry costs no other. */
export interface JournalStorage {
  write(accountSlot: string, record: SendRecord): Promise<void>;
  remove(accountSlot: string, record: Pick<SendRecord, 'nonce'>): Promise<void>;
  /** Null when there is none that this version can read. */
  read(accountSlot: string, nonce: string): Promise<SendRecord | null>;
  /** Oldest first. What can't be read now stays where it is. */
  readAll(accountSlot: string): Promise<{ records: SendRecord[]; isComplete: boolean }>;
}

const parsers = new Map([
  [1, parsePlainSendRecord],
  [sliceDescriptor('send-journal').schemaVersion, parseSendRecord],
]);

export function createJournalStorage(registry: SliceRegistry): JournalStorage {
  const slice = registry.register('send-journal');
  const queue = createTaskQueue();

  const readOne = async (accountSlot: string, key: string): Promise<SendRecord[]> => {
    const read = await slice.readSub(accountSlot, key);
    if (read.kind === 'absent') return [];
    if (read.kind === 'envelope') {
      const parse = parsers.get(read.envelope.schemaVersion);
      // A newer version knows more of its prompts, and delivers them itself.
      if (!parse) return [];
      const record = parse(read.envelope.value);
      read.receipt.classify(record ? 'ok' : 'corrupt');
      if (record) return [record];
    }
    reportOutcome('send-journal', slice.removeSub(accountSlot, key));
    return [];
  };

  return {
    write: (slot, record) => queue.run(() => slice.writeSub(slot, logicalNonceOf(record.nonce), record)),
    remove: (slot, record) => queue.run(() => slice.removeSub(slot, logicalNonceOf(record.nonce))),
    read: (slot, nonce) => queue.run(async () => (await readOne(slot, logicalNonceOf(nonce)))[0] ?? null),
    readAll: (slot) =>
      queue.run(async () => {
        let isComplete = true;
        const noteUnreadable = (error: unknown) => {
          captureError(error, { area: 'send-journal', level: 'warning' });
          isComplete = false;
          return [];
        };
        const keys = await slice.listSubKeys(slot).catch(noteUnreadable);
        const reads = await Promise.all(keys.map((key) => readOne(slot, key).catch(noteUnreadable)));
        return { records: reads.flat().sort((a, b) => a.createdAtMs - b.createdAtMs), isComplete };
      }),
  };
}

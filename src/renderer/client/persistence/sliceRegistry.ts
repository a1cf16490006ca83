import type { Clock } from '../../../foundation/clock.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { parseJsonOrUndefined } from '../../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { PersistedSliceName } from '../../../contracts/host/persistedSlices.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import type { ClientPersistenceStore } from './persistenceStore.ts';
import { persistenceSliceKey, sliceDescriptor, subKeyPrefix } from './sliceKeys.ts';
import { createWriteQueue, type WriteQueue } from './writeQueue.ts';

/** What a slice's entry holds. */
export interface PersistedSliceEnvelope {
  schemaVersion: number;
  value: unknown;
}

export type SliceRead =
  | { kind: 'absent' }
  | { kind: 'corrupt' }
  | {
      kind: 'envelope';
      envelope: PersistedSliceEnvelope;
      /** The reader of the value says whether it made sense. */
      receipt: { classify(as: 'ok' | 'corrupt'): void };
    };

export interface SliceHandle {
  /** Fails when the host can't tell: the entry may be there all the same. */
  read(slot: string | null): Promise<SliceRead>;
  readOrAbsent(slot: string | null): Promise<SliceRead>;
  write(slot: string | null, value: unknown): Promise<void>;
  clear(slot: string | null): Promise<void>;
  /**
   * Changes the entry as it is now, whichever window wrote it last, and no other update comes in between. Undefined
   * leaves it as it is, null removes it.
   */
  update(slot: string | null, change: (now: SliceRead) => unknown): Promise<void>;
  /** What has been read of it is out of date. */
  noteWrittenElsewhere(slot: string | null): void;
  /** Entries of their own, beside the slice's: two windows that write different ones never undo each other. */
  listSubKeys(slot: string | null): Promise<string[]>;
  readSub(slot: string | null, subKey: string): Promise<SliceRead>;
  writeSub(slot: string | null, subKey: string, value: unknown): Promise<void>;
  removeSub(slot: string | null, subKey: string): Promise<void>;
}

export interface SliceRegistry {
  register(slice: PersistedSliceName, options?: { teamId?: number }): SliceHandle;
  /**
   * The queue in which this window reads and changes what it shares with others. Once it has settled, all of that is
   * stored.
   */
  shared: WriteQueue;
}

export type PersistenceReport = Extract<ArgsOf<'reportClientFailure'>, { kind: 'client_persistence' }>;

const kind = 'client_persistence';
const codes = {
  corrupt: { code: 'TAMB-E0700' },
  ioFailed: { code: 'TAMB-E0701' },
  storeFull: { code: failureCodes.storeFull },
} as const;

export interface SliceRegistryDeps {
  store: Pick<ClientPersistenceStore, 'read' | 'write' | 'remove' | 'listKeys' | 'noteWritten'>;
  report(report: PersistenceReport): void;
  clock?: Clock;
}

export function createSliceRegistry({ store, report, clock }: SliceRegistryDeps): SliceRegistry {
  const register: SliceRegistry['register'] = (slice, { teamId } = {}) => {
    const descriptor = sliceDescriptor(slice);
    const keyFor = (slot: string | null) => persistenceSliceKey(descriptor, slot, teamId);
    const subKeyFor = (slot: string | null, subKey: string) =>
      subKeyPrefix(keyFor(slot)) + encodeURIComponent(subKey);

    const readKey = async (key: string): Promise<SliceRead> => {
      let text: string | null;
      try {
        text = await store.read(key);
      } catch (error) {
        report({ kind, slice, op: 'load', outcome: 'io_error', error: codes.ioFailed });
        throw error;
      }
      if (text === null) return { kind: 'absent' };
      const bytes = text.length;
      const reportCorrupt = () =>
        report({ kind, slice, bytes, op: 'load', outcome: 'corrupt', error: codes.corrupt });
      const envelope = parseEnvelope(text);
      if (!envelope) {
        reportCorrupt();
        return { kind: 'corrupt' };
      }
      const classify = (as: 'ok' | 'corrupt') =>
        as === 'ok' ? report({ kind, slice, bytes, op: 'load', outcome: 'ok' }) : reportCorrupt();
      return { kind: 'envelope', envelope, receipt: { classify } };
    };

    const writeKey = async (key: string, value: unknown) => {
      const envelope: PersistedSliceEnvelope = { schemaVersion: descriptor.schemaVersion, value };
      const text = JSON.stringify(envelope);
      try {
        await store.write(key, text);
      } catch (cause) {
        const entry = { kind, slice, bytes: text.length, op: 'persist' } as const;
        if (isStoreFull(cause)) report({ ...entry, outcome: 'quota', error: codes.storeFull });
        else report({ ...entry, outcome: 'io_error', error: codes.ioFailed });
        throw writeFailure(cause);
      }
    };
    const removeKey = async (key: string) => {
      try {
        await store.remove(key);
      } catch (cause) {
        report({ kind, slice, op: 'persist', outcome: 'io_error', error: codes.ioFailed });
        throw writeFailure(cause);
      }
    };

    const read: SliceHandle['read'] = async (slot) => readKey(keyFor(slot));
    return {
      read,
      readOrAbsent: (slot) => read(slot).catch(() => ({ kind: 'absent' })),
      write: async (slot, value) => writeKey(keyFor(slot), value),
      clear: async (slot) => removeKey(keyFor(slot)),
      async update(slot, change) {
        const key = keyFor(slot);
        await navigator.locks.request(`client-persistence/${key}`, async () => {
          store.noteWritten(key);
          const next = change(await readKey(key));
          if (next === null) await removeKey(key);
          else if (next !== undefined) await writeKey(key, next);
        });
      },
      noteWrittenElsewhere: (slot) => store.noteWritten(keyFor(slot)),
      async listSubKeys(slot) {
        const prefix = subKeyPrefix(keyFor(slot));
        const keys = await store.listKeys(prefix);
        return keys.map((key) => decodeURIComponent(key.slice(prefix.length)));
      },
      readSub: async (slot, subKey) => readKey(subKeyFor(slot, subKey)),
      writeSub: async (slot, subKey, value) => writeKey(subKeyFor(slot, subKey), value),
      removeSub: async (slot, subKey) => removeKey(subKeyFor(slot, subKey)),
    };
  };
  return { register, shared: createWriteQueue('client-persistence', clock) };
}

function parseEnvelope(text: string): PersistedSliceEnvelope | null {
  const parsed = parseJsonOrUndefined(text);
  return isUnknownRecord(parsed) && Number.isInteger(parsed.schemaVersion) && 'value' in parsed
    ? { schemaVersion: parsed.schemaVersion as number, value: parsed.value }
    : null;
}

const isStoreFull = (error: unknown) =>
  error instanceof ClientError && error.failure.code === failureCodes.storeFull;

const writeFailure = (cause: unknown) =>
  new ClientError(
    { code: failureCodes.writeFailed, boundary: 'host', retry: null },
    isStoreFull(cause)
      ? 'This couldn’t be saved: your disk is full.'
      : 'This couldn’t be saved on your computer.',
    { cause },
  );

import type { PersistedSliceName } from '../../../contracts/host/persistedSlices.ts';
import { createStaleGuard } from '../../../foundation/tasks/staleGuard.ts';
import { createSerialQueue } from '../serialQueue.ts';
import { sliceDescriptor } from './sliceKeys.ts';
import type { SliceRegistry } from './sliceRegistry.ts';

/** One slice of the account that is signed in. What was asked for an earlier account never arrives. */
export interface PersistedSlice<T> {
  /** Null also when there is nothing, or nothing that this version can read. */
  restore(slot: string | null): Promise<T | null>;
  write(value: T): void;
  clear(): void;
  reset(): void;
  dispose(): void;
}

export interface PersistedSliceOptions<T> {
  registry: Pick<SliceRegistry, 'register'>;
  slice: PersistedSliceName;
  parse(value: unknown): T | null;
  /** An entry of another version is kept for the version that wrote it, unless it is of no use to any. */
  ofAnotherVersion?: 'keep' | 'clear';
}

export function createPersistedSlice<T>({
  registry,
  slice,
  parse,
  ofAnotherVersion = 'keep',
}: PersistedSliceOptions<T>): PersistedSlice<T> {
  const { schemaVersion } = sliceDescriptor(slice);
  const handle = registry.register(slice);
  const queue = createSerialQueue('client-persistence');
  let current: string | null = null;
  /** The slot whose entry couldn't be read. The entry may exist, and mustn't be overwritten. */
  let unreadable: string | null = null;
  const resets = createStaleGuard();
  let isDisposed = false;

  const post = (run: (slot: string) => Promise<void>) => {
    const slot = current;
    const wasReset = resets.watch();
    if (isDisposed || slot === null || slot === unreadable) return;
    queue.post(() => (wasReset() || isDisposed ? undefined : run(slot)));
  };
  const clear = () => post(handle.clear);

  return {
    async restore(slot) {
      current = slot;
      if (isDisposed || slot === null) return null;
      const wasReset = resets.watch();
      const isStale = () => isDisposed || wasReset() || current !== slot;
      await queue.settled();
      if (isStale()) return null;
      const read = await handle.read(slot).catch(() => null);
      if (isStale()) return null;
      unreadable = read ? null : slot;
      if (!read || read.kind === 'absent') return null;
      if (read.kind === 'corrupt') {
        clear();
        return null;
      }
      if (read.envelope.schemaVersion !== schemaVersion) {
        if (ofAnotherVersion === 'clear') clear();
        return null;
      }
      const value = parse(read.envelope.value);
      read.receipt.classify(value === null ? 'corrupt' : 'ok');
      if (value === null) clear();
      return value;
    },
    write: (value) => post((slot) => handle.write(slot, value)),
    clear,
    reset() {
      resets.invalidate();
      current = null;
      unreadable = null;
    },
    dispose() {
      isDisposed = true;
    },
  };
}

import type { PersistedSliceName } from '../../../contracts/host/persistedSlices.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { anyValue } from '../../../foundation/validate/namedValidators.ts';
import { createSerialQueue } from '../serialQueue.ts';
import { openWindowChannel } from '../transport/windowChannel.ts';
import { sliceDescriptor } from './sliceKeys.ts';
import type { SliceRegistry } from './sliceRegistry.ts';

/** What was chosen on this computer, whoever was signed in. It counts in every window at once. */
export interface ComputerChoice<T> {
  snapshots: CellView<T>;
  choose(value: T): void;
  restore(): Promise<void>;
  dispose(): void;
}

export function createComputerChoice<T>(of: {
  registry: SliceRegistry;
  slice: PersistedSliceName;
  initial: T;
  /** Undefined for what makes no sense. */
  parse(stored: unknown): T | undefined;
  stored(value: T): unknown;
}): ComputerChoice<T> {
  const handle = of.registry.register(of.slice);
  const queue = createSerialQueue('client-persistence');
  const cell = createCell(of.initial, { name: of.slice });
  let isDisposed = false;
  const windows = openWindowChannel(of.slice, anyValue, (told) => {
    const value = of.parse(told);
    if (value !== undefined) cell.set(value);
  });
  return {
    snapshots: cell,
    choose(value) {
      if (isDisposed || cell.get() === value) return;
      cell.set(value);
      const stored = of.stored(value);
      windows.tell(stored);
      queue.post(() => handle.write(null, stored));
    },
    async restore() {
      await queue.settled();
      const read = await handle.readOrAbsent(null);
      let stored: T | undefined;
      if (
        read.kind === 'envelope' &&
        read.envelope.schemaVersion === sliceDescriptor(of.slice).schemaVersion
      ) {
        stored = of.parse(read.envelope.value);
        read.receipt.classify(stored === undefined ? 'corrupt' : 'ok');
        if (stored === undefined) queue.post(() => handle.clear(null));
      }
      if (read.kind === 'corrupt') queue.post(() => handle.clear(null));
      if (!isDisposed) cell.set(stored ?? of.initial);
    },
    dispose() {
      isDisposed = true;
      windows.dispose();
    },
  };
}

import { createCell, type SnapshotCell } from './cell.ts';
import { createReadEngine } from './readEngine.ts';
import type { ReadObserver } from './resource.ts';

export interface SeededSettingOptions<T> {
  name?: string;
  /** What holds until the first read, such as the boot snapshot's value. */
  seed: T;
  read(signal: AbortSignal): Promise<T>;
  readObserver?: ReadObserver;
}

/** A value that is always there: a failed read leaves it as it was. */
export interface SeededSetting<T> {
  readonly snapshots: SnapshotCell<T>;
  /** The one read. Later calls give the same promise. */
  connect(): Promise<void>;
  ingest(value: T): void;
  write<R extends T>(work: () => Promise<R>): Promise<R>;
  dispose(): void;
}

export function createSeededSetting<T>(options: SeededSettingOptions<T>): SeededSetting<T> {
  const { seed, name, readObserver } = options;
  const cell = createCell(seed, { name });
  let connected: Promise<void> | null = null;
  const engine = createReadEngine<T>({
    readOnce: (signal) => options.read(signal),
    installRead(value) {
      readObserver?.noteSuccess();
      cell.set(value);
    },
    installReadFailure: ({ failure }) => readObserver?.noteFailure(failure),
  });

  return {
    snapshots: cell,
    connect: () => (connected ??= engine.dispatchRead()),
    ingest: (value) => engine.supersedeWith(() => cell.set(value)),
    write: (work) => engine.writeWith(work, (value) => cell.set(value)),
    dispose: engine.dispose,
  };
}

import type { Clock } from '../clock.ts';
import { ClientError } from './clientFailure.ts';
import { createResource, type Resource } from './resource.ts';

const FRESH_MS = 60_000;

export interface LoadableResourceOptions<T> {
  /** The message of every failure. */
  label: string;
  read(signal: AbortSignal): Promise<T | null | undefined>;
  clock?: Clock;
}

/** A resource for code that waits: once `load` resolves, the snapshot is settled. */
export type LoadableResource<T> = Pick<Resource<T>, 'snapshots' | 'onSettle' | 'load' | 'expire' | 'reset'>;

export function createLoadableResource<T>({
  label,
  read,
  clock,
}: LoadableResourceOptions<T>): LoadableResource<T> {
  const { snapshots, onSettle, load, expire, reset } = createResource<T>({
    read: (signal) =>
      Promise.try(read, signal).catch((cause: unknown) => {
        throw new ClientError({ code: 'resource/read-failed', boundary: 'host', retry: null }, label, {
          cause,
        });
      }),
    freshMs: FRESH_MS,
    clock,
  });
  const loadUntilSettled = async () => {
    do await load();
    while (snapshots.get().status === 'loading');
  };

  return {
    snapshots,
    onSettle,
    async load() {
      // What couldn't be read a moment ago may be there now.
      if (snapshots.get().status === 'failed') expire();
      await loadUntilSettled();
      // If the value has expired meanwhile, the read may have brought an old one, so this reads again. Otherwise it
      // reads nothing.
      await loadUntilSettled();
    },
    expire,
    reset,
  };
}

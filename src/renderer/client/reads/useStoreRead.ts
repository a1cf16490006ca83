import { use, useCallback, useMemo, useSyncExternalStore } from 'react';
import type { CellView } from '../../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { ReadEnvironmentContext } from './readEnvironment.ts';
import { type ForcedRead, forcedState, type ReadDefinition } from './readSource.ts';
import { coldFailureAsLoading } from './readStates.ts';
import { createReadView, type ReadView } from './readView.tsx';

const constant = <T>(value: T): CellView<T> => ({ get: () => value, subscribe: () => () => {} });
const nothingRead = constant<ReadState<never>>({ status: 'empty' });
const noneForced = constant<ReadonlyMap<string, ForcedRead>>(new Map());
const noneHeld = constant({
  isOffline: false,
  held: new Set<CellView<unknown>>() as ReadonlySet<CellView<unknown>>,
});
const notParked = constant(false);

export interface StoreReadOptions {
  /** Reads the store again after a failure, as long as somebody shows it. */
  reread?: () => void;
  /** The caller shows a first failure itself. */
  coversColdFailure?: () => boolean;
}

/** A store's value, ready to be shown. Without a cell, nothing is there and nothing is read. */
export function useStoreRead<T>(
  definition: ReadDefinition,
  snapshots: CellView<ReadState<T>> | null,
  refresh: () => void,
  { reread, coversColdFailure }: StoreReadOptions = {},
): ReadView<T> {
  const { rereading, overrides, isBoxParked: parked } = use(ReadEnvironmentContext);
  const cell: CellView<ReadState<T>> = snapshots ?? nothingRead;
  const subscribe = useMemo(
    () => (rereading && reread && snapshots ? rereading.rereadSubscriber(snapshots, reread) : cell.subscribe),
    [rereading, reread, snapshots, cell],
  );
  const state = useSyncExternalStore(subscribe, cell.get);
  const isQuiet = useStoreSelector(
    rereading?.quietCold ?? noneHeld,
    ({ isOffline, held }) => isOffline || held.has(cell),
  );
  const force = useForcedRead(definition);
  const isBoxParked = useStore(parked ?? notParked);

  const shown = isQuiet && !coversColdFailure?.() ? coldFailureAsLoading(state) : state;
  return useMemo(
    () =>
      createReadView({
        settle: () => ({ definition, state: shown }),
        retry() {
          if (force) overrides?.clear(definition.name);
          refresh();
        },
        force,
        isBoxParked,
      }),
    [definition, shown, refresh, force, overrides, isBoxParked],
  );
}

function useForcedRead({ name }: ReadDefinition): ForcedRead | null {
  const { overrides } = use(ReadEnvironmentContext);
  return useStoreSelector(overrides?.forced ?? noneForced, (forced) => forced.get(name) ?? null);
}

export interface KeyedStore<T> {
  snapshotsFor(key: string): CellView<ReadState<T>>;
  refresh(key: string): void;
  reread?(key: string): unknown;
}

/** The same for one entry of a store. No key reads nothing. */
export function useKeyedStoreRead<T>(
  definition: ReadDefinition,
  key: string | null | undefined,
  store: KeyedStore<T>,
  { coversColdFailure }: Pick<StoreReadOptions, 'coversColdFailure'> = {},
): ReadView<T> {
  const refresh = useCallback(() => {
    if (key) store.refresh(key);
  }, [store, key]);
  const reread = useCallback(() => {
    if (key) store.reread?.(key);
  }, [store, key]);
  return useStoreRead(definition, key ? store.snapshotsFor(key) : null, refresh, {
    ...(store.reread && { reread }),
    ...(coversColdFailure && { coversColdFailure }),
  });
}

/** A selection from a store's value, or nothing. The component renders again only when the selection changed. */
export function useReadValue<T, R>(
  definition: ReadDefinition,
  snapshots: CellView<ReadState<T>>,
  select: (value: T) => R,
  { emptyAs, freshOnly = false }: { emptyAs?: T; freshOnly?: boolean } = {},
): R | undefined {
  const force = useForcedRead(definition);
  return useStoreSelector(snapshots, (found) => {
    const state = force ? forcedState(force) : found;
    const known = freshOnly && state.status !== 'ready' ? undefined : shownValue(state);
    const value = state.status === 'empty' ? emptyAs : known;
    return value === undefined ? undefined : select(value);
  });
}

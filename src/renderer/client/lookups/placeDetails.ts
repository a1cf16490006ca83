import type { PlaceDetails } from '../../../card-formats/places/placeDetails.ts';
import type { CellView } from '../../../foundation/resources/cell.ts';
import { createListeners } from '../../../foundation/ports/listeners.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import type { ReadState } from '../../../foundation/resources/readState.ts';
import type { Resource } from '../../../foundation/resources/resource.ts';
import { MINUTE_MS } from '../../../foundation/timing/durations.ts';
import { createHostResource } from '../reads/hostReads.ts';
import type { ObserverDeps } from '../telemetry/readObserver.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import type { CoordinatorSource } from '../transport/source.ts';
import { type CardKey, cardArgsOf, cardKeyText } from './cardLookup.ts';

const KEPT_PLACES = 32;
const FRESH_MS = 10 * MINUTE_MS;
const NOT_READ = { status: 'loading' } as const;

export interface PlaceRequest extends CardKey {
  placeId: string;
}

export type PlaceDetailsRead = { kind: 'found'; details: PlaceDetails } | { kind: 'rate_limited' };

type Source = Pick<CoordinatorSource, 'getPlaceDetails'>;

export const placeKeyText = (request: PlaceRequest): string => cardKeyText(request, request.placeId);

const lookupFailure = (cause?: unknown) =>
  new ClientError(
    {
      code: failureCodes.placeDetailsFailed,
      boundary: 'host',
      retry: { owner: 'placeDetails', command: 'refresh' },
    },
    undefined,
    { cause },
  );

async function readPlaceDetails(
  source: Source,
  request: PlaceRequest,
  signal: AbortSignal,
): Promise<PlaceDetailsRead> {
  const answer = await source
    .getPlaceDetails({ ...cardArgsOf(request), placeId: request.placeId }, { signal })
    .catch((error: unknown) => {
      throw error instanceof ClientError ? lookupFailure(error) : error;
    });
  if (answer.status === 'found') return { kind: 'found', details: answer.details };
  if (answer.status === 'rate_limited') return { kind: 'rate_limited' };
  if (answer.status === 'failed') throw lookupFailure();
  throw new ClientError({ code: failureCodes.placeDetailsUnavailable, boundary: 'host', retry: null });
}

interface Entry {
  snapshots: CellView<ReadState<PlaceDetailsRead>>;
  resource: Resource<PlaceDetailsRead> | null;
  watchers: number;
  notify(): void;
}

/** The details of the places that were opened last, and of all that a view shows. */
export function createPlaceDetailsStore(deps: ObserverDeps & { source: Source }) {
  /** The least recently used first. */
  const entries = new Map<string, Entry>();
  let isDisposed = false;

  function evict(): void {
    for (const [key, { watchers, resource }] of entries) {
      if (entries.size <= KEPT_PLACES) return;
      if (watchers > 0) continue;
      resource?.dispose();
      entries.delete(key);
    }
  }

  function entryOf(key: string): Entry {
    const known = entries.get(key);
    if (known) return known;
    const listeners = createListeners<[]>();
    const entry: Entry = {
      resource: null,
      watchers: 0,
      notify: () => listeners.tell(),
      snapshots: {
        get: () => entry.resource?.snapshots.get() ?? NOT_READ,
        subscribe(listener) {
          const remove = listeners.add(listener);
          entry.watchers++;
          return () => {
            remove();
            entry.watchers--;
            evict();
          };
        },
      },
    };
    if (!isDisposed) entries.set(key, entry);
    return entry;
  }

  function reset(): void {
    for (const entry of entries.values()) {
      entry.resource?.dispose();
      entry.resource = null;
      entry.notify();
    }
  }

  return {
    snapshotsFor: (key: string) => entryOf(key).snapshots,
    refresh: (key: string) => void entries.get(key)?.resource?.heal(),
    load(request: PlaceRequest): void {
      if (isDisposed) return;
      const key = placeKeyText(request);
      const entry = entryOf(key);
      entries.delete(key);
      entries.set(key, entry);
      if (!entry.resource) {
        entry.resource = createHostResource(deps, {
          domain: 'widgets',
          operation: 'getPlaceDetails',
          freshMs: FRESH_MS,
          unavailableCodes: [failureCodes.placeDetailsUnavailable],
          read: (signal) => readPlaceDetails(deps.source, request, signal),
        });
        entry.resource.snapshots.subscribe(entry.notify);
        entry.notify();
      }
      const state = entry.resource.snapshots.get();
      // A rate-limited answer mustn't be kept for minutes.
      if (state.status === 'ready' && state.value.kind === 'rate_limited') entry.resource.expire();
      if (state.status === 'loading' || state.status === 'ready') void entry.resource.load();
      evict();
    },
    reset,
    dispose() {
      isDisposed = true;
      reset();
    },
  };
}

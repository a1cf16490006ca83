import { shownValue } from '../../../foundation/resources/readState.ts';
import {
  createResource,
  type Resource,
  type ResourceOptions,
} from '../../../foundation/resources/resource.ts';
import { createSingleFlight } from '../../../foundation/resources/singleFlight.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';

export interface RevalidatingResource<T> {
  resource: Resource<T>;
  load(): void;
  /** Looks behind the scenes whether the value still holds. */
  revalidate(): void;
  retry(): Promise<void>;
  /** Takes in a value from elsewhere. One that equals the shown one changes nothing. */
  install(value: T): void;
  /** Drops the result of a read behind the scenes. */
  supersede(): void;
}

export function createRevalidatingResource<T>(
  read: () => Promise<T | null | undefined>,
  options: Pick<ResourceOptions<T>, 'name' | 'unavailableCodes' | 'clock' | 'readObserver'> = {},
): RevalidatingResource<T> {
  const resource = createResource<T>({ ...options, read });
  const takeIn = (value: T | null | undefined) => {
    const state = resource.snapshots.get();
    if (state.status !== 'ready' || !structuralEquals(shownValue(state), value)) resource.ingest(value);
  };
  const background = createSingleFlight({
    read,
    install: takeIn,
    // What is shown was read once, and stays.
    installFailure: () => {},
  });
  const retry = () => {
    background.supersede();
    return resource.refresh();
  };
  const load = () => void resource.load();

  return {
    resource,
    load,
    revalidate() {
      const { status } = resource.snapshots.get();
      if (status === 'ready' || status === 'empty') void background.runLatest();
      else if (status === 'failed') void retry();
      else load();
    },
    retry,
    install(value) {
      background.supersede();
      takeIn(value);
    },
    supersede: background.supersede,
  };
}

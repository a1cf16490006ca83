import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import type { Resource } from '../../../foundation/resources/resource.ts';

interface Listing<Value> extends Pick<Resource<Value>, 'load' | 'refresh'> {
  snapshots: { get(): ReadState<Value> };
}

/**
 * Reads a list once more before something counts as missing from it, since others may have added it without any news.
 */
export async function findListed<Value, Found>(
  { snapshots, load, refresh }: Listing<Value>,
  find: (value: Value) => Found | undefined,
): Promise<Found | undefined> {
  const found = () => {
    const value = shownValue(snapshots.get());
    return value === undefined ? undefined : find(value);
  };
  await load();
  if (found() === undefined) await refresh();
  return found();
}

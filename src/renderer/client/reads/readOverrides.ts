import { createCell } from '../../../foundation/resources/cell.ts';
import type { ReadOverrides } from './readEnvironment.ts';
import type { ForcedRead } from './readSource.ts';

/** Lets a developer force the state of a read, to see how views look in it. */
export function createReadOverrides(): ReadOverrides {
  const forced = createCell<ReadonlyMap<string, ForcedRead>>(new Map(), { name: 'read-overrides' });
  return {
    forced,
    force: (name, state) => forced.update((all) => new Map(all).set(name, state)),
    clear: (name) => forced.update((all) => new Map([...all].filter(([other]) => other !== name))),
  };
}

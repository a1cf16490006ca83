import type { ArgsOf } from './mainEdge.ts';

/** Selects some of the pages' stored keys. */
export type KeyFilter = ArgsOf<'readManyClientPersistence'>;

const beginsWithOneOf = (key: string, beginnings: readonly string[]) =>
  beginnings.some((beginning) => key.startsWith(beginning));

/** Host and pages must pick the same. */
export const passesFilter = (key: string, { include, exclude }: KeyFilter): boolean =>
  beginsWithOneOf(key, include) && !beginsWithOneOf(key, exclude);

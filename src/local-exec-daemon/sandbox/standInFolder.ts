import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { parseJsonOrUndefined } from '../../foundation/validate/json.ts';
import { rpcArray, rpcString } from '../../foundation/validate/rpcValidator.ts';

/** It lies among the home folder's own entries, since things move at once and whole only within one file system. */
export const STAND_IN_PREFIX = '.orvo-bot-home-';

const mountedNames = rpcArray(rpcString());

export const isStandIn = (name: string): boolean => name.startsWith(STAND_IN_PREFIX);

/** What the command finds as its home folder. */
export const contentOf = (standIn: string): string => join(standIn, 'content');

const mountedNamesPathOf = (standIn: string) => join(standIn, 'mounted.json');

/** For the helper to tell which names stand for entries of the real home folder. */
export const noteMountedNames = (standIn: string, names: string[]): void =>
  writeFileSync(mountedNamesPathOf(standIn), JSON.stringify(names));

export function readMountedNames(standIn: string): string[] {
  const read = attemptSync(() => readFileSync(mountedNamesPathOf(standIn), 'utf8'));
  // Without a list, the sandbox never stood.
  const checked = mountedNames.check(read.ok ? parseJsonOrUndefined(read.value) : [], []);
  if (!checked.ok) throw new Error('The list of mounted names is damaged');
  return checked.value;
}

import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { parseJsonOrUndefined } from '../../foundation/validate/json.ts';
import { rpcArray, rpcString } from '../../foundation/validate/rpcValidator.ts';

/** The stand-in is an entry of the home folder, since files can be moved atomically only within one file system. */
export const STAND_IN_PREFIX = '.orvo-bot-home-';

const mountedNames = rpcArray(rpcString());

export const isStandIn = (name: string): boolean => name.startsWith(STAND_IN_PREFIX);

/** What the command finds as its home folder. */
export const contentOf = (standIn: string): string => join(standIn, 'content');

const mountedNamesPathOf = (standIn: string) => join(standIn, 'mounted.json');

/** Lets the helper note which names stand for entries of the real home folder. */
export const noteMountedNames = (standIn: string, names: string[]): void =>
  writeFileSync(mountedNamesPathOf(standIn), JSON.stringify(names));

export function readMountedNames(standIn: string): string[] {
  const read = attemptSync(() => readFileSync(mountedNamesPathOf(standIn), 'utf8'));
  // Without a list, the sandbox was never set up.
  const checked = mountedNames.check(read.ok ? parseJsonOrUndefined(read.value) : [], []);
  if (!checked.ok) throw new Error('The list of mounted names is damaged');
  return checked.value;
}

import {
  lstatSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmdirSync,
  rmSync,
  unlinkSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { attemptSync } from '../../foundation/attemptSync.ts';
import type { Handle } from '../../foundation/clock.ts';
import { parseJsonOrUndefined } from '../../foundation/validate/json.ts';
import { rpcArray, rpcString } from '../../foundation/validate/rpcValidator.ts';
import { sandboxStore } from './buildCaches.ts';
import { daemonMark, isDaemonAlive } from './daemonMark.ts';
import { type HelperPolicy, writablePathsOf } from './helperArguments.ts';
import { isFolderPrefix, pathsDownTo, realLocationOf } from './paths.ts';
import { neutralContentOf } from './readOnlyPaths.ts';

const laid = new Set<string>();
let holders = 0;

/** While a daemon runs confined commands, this record lists its placeholders for the next daemon. */
const RECORD_PREFIX = 'placeholders-';
const recordPath = () => join(sandboxStore(), `${RECORD_PREFIX}${daemonMark()}`);
const paths = rpcArray(rpcString());

/**
 * Only what exists can be mounted read-only, so a missing `.git/hooks` or `.git/config` gets a stand-in that changes
 * nothing. Removing one would lift its mount in every sandbox, so all stay until the last confined command has ended.
 */
export function layPlaceholders(policy: HelperPolicy): Handle {
  const writable = writablePathsOf(policy).map(realLocationOf);
  for (const path of [...policy.additionalReadonlyPaths, ...policy.hiddenPaths].map(realLocationOf)) {
    if (!writable.some((folder) => isFolderPrefix(folder, path))) continue;
    // Where this fails, the helper makes the whole folder above read-only.
    attemptSync(() => {
      for (const step of pathsDownTo(path)) {
        if (lstatSync(step, { throwIfNoEntry: false })) continue;
        const content = step === path ? neutralContentOf(path) : undefined;
        if (content === undefined) mkdirSync(step, { mode: 0o700 });
        else writeFileSync(step, content, { flag: 'wx' });
        laid.add(step);
      }
    });
  }
  // Without this record, the placeholders only stay longer than they should.
  attemptSync(() => writeFileSync(recordPath(), JSON.stringify([...laid]), { mode: 0o600 }));

  holders++;
  let isHeld = true;
  return {
    dispose() {
      if (isHeld && --holders === 0) {
        removePlaceholders([...laid]);
        laid.clear();
        attemptSync(() => rmSync(recordPath()));
      }
      isHeld = false;
    },
  };
}

/** Leaves alone placeholders that the user has filled meanwhile. */
function removePlaceholders(listed: string[]): void {
  for (const path of listed.toReversed())
    attemptSync(() => {
      const found = lstatSync(path);
      if (found.isDirectory()) rmdirSync(path);
      else if (found.isFile() && readFileSync(path, 'utf8') === neutralContentOf(path)) unlinkSync(path);
    });
}

/** Removes the placeholders whose daemon died before it could. */
export function removeOrphanedPlaceholders(): void {
  attemptSync(() => {
    const store = sandboxStore();
    const names = readdirSync(store).filter((name) => name.startsWith(RECORD_PREFIX));
    // The placeholders may protect paths from another daemon's commands as well.
    if (names.some((name) => isDaemonAlive(name.slice(RECORD_PREFIX.length)))) return;
    for (const record of names.map((name) => join(store, name))) {
      const listed = paths.check(parseJsonOrUndefined(readFileSync(record, 'utf8')), []);
      if (listed.ok) removePlaceholders(listed.value);
      rmSync(record);
    }
  });
}

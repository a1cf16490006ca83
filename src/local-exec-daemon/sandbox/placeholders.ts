import { lstatSync, mkdirSync, readFileSync, rmdirSync, unlinkSync, writeFileSync } from 'node:fs';
import { attemptSync } from '../../foundation/attemptSync.ts';
import type { Handle } from '../../foundation/clock.ts';
import { type HelperPolicy, writablePathsOf } from './helperPolicy.ts';
import { liesIn, pathsDownTo, realLocationOf } from './paths.ts';
import { neutralContentOf } from './protectedPaths.ts';

/** By path, what was written there; nothing for a folder. */
const laid = new Map<string, string | undefined>();
let holders = 0;

/**
 * Only what exists can be mounted read-only, so a missing `.git/hooks` or `.zshenv` gets a stand-in that changes
 * nothing. Removing one would lift its mount in every sandbox, so all stay until the last confined command has ended.
 */
export function layPlaceholders(policy: HelperPolicy): Handle {
  const writable = writablePathsOf(policy).map(realLocationOf);
  for (const path of [...policy.additionalReadonlyPaths, ...policy.hiddenPaths].map(realLocationOf)) {
    if (!writable.some((folder) => liesIn(folder, path))) continue;
    // Where this fails, the helper makes the whole folder above read-only.
    attemptSync(() => {
      for (const step of pathsDownTo(path)) {
        if (lstatSync(step, { throwIfNoEntry: false })) continue;
        const content = step === path ? neutralContentOf(path) : undefined;
        if (content === undefined) mkdirSync(step, { mode: 0o700 });
        else writeFileSync(step, content, { flag: 'wx' });
        laid.set(step, content);
      }
    });
  }

  holders++;
  let isHeld = true;
  return {
    dispose() {
      if (isHeld && --holders === 0) removePlaceholders();
      isHeld = false;
    },
  };
}

/** One that the user has filled meanwhile is theirs. */
function removePlaceholders(): void {
  for (const [path, content] of [...laid].reverse())
    attemptSync(() => {
      if (content === undefined) rmdirSync(path);
      else if (lstatSync(path).isFile() && readFileSync(path, 'utf8') === content) unlinkSync(path);
    });
  laid.clear();
}

import { globSync, lstatSync, readlinkSync } from 'node:fs';
import { basename, dirname, join, resolve } from 'node:path';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { type HelperPolicy, writablePathsOf } from '../sandbox/helperPolicy.ts';
import { liesIn, pathsDownTo, realLocationOf, realPathOf, unique } from '../sandbox/paths.ts';
import { nestedRepositoriesOf } from './nestedRepositories.ts';

const MOST_LINKS = 40;

/** A policy, held against the disk as it is now. Later members overrule earlier ones. */
export interface Confinement {
  /** Readable paths. Undefined stands for the whole system. */
  readable: string[] | undefined;
  workspace: string;
  writable: string[];
  /** Writable folders above something protected, which mustn't be moved aside and made anew. */
  pinned: string[];
  readonly: string[];
  hidden: string[];
  ownFolders: string[];
  isTmpWritable: boolean;
  hasNetwork: boolean;
}

export function planConfinement(policy: HelperPolicy): Confinement {
  const existing = (paths: string[]) => unique(paths.flatMap((path) => realPathOf(path) ?? []));
  const workspace = realLocationOf(policy.cwd);
  const hidden = existing([...policy.hiddenPaths, ...globSync(policy.ignoreMapping)]);
  if (hidden.some((folder) => liesIn(folder, workspace)))
    throw new Error("A confined command can't work in the app's own folders");

  const granted = existing(writablePathsOf(policy));
  const protectedPaths = [...policy.additionalReadonlyPaths, ...policy.hiddenPaths];
  const protectedLocations = protectedPaths.map(realLocationOf);
  const isProtected = (folder: string) => protectedLocations.some((path) => liesIn(path, folder));
  const writable = granted.filter((folder) => !isProtected(folder));
  const isWritable = (path: string) => writable.some((folder) => liesIn(folder, path));

  // A repository for which the policy has no finer rules is read-only as a whole.
  const repositories = writable
    .flatMap((folder) => nestedRepositoriesOf(folder, isProtected))
    .filter((git) => !protectedLocations.some((path) => liesIn(git, path)));
  const guards = [...protectedPaths, ...repositories].map((path) => guardsOf(path));
  const readonly = unique(guards.flatMap((guard) => guard.readonly).filter(isWritable));
  return {
    readable: policy.readBoundary === 'workspace' ? policy.hardcodedReadPaths : undefined,
    workspace,
    writable,
    pinned: unique(guards.flatMap((guard) => guard.passed))
      .filter((path) => isWritable(path) && !writable.includes(path))
      .sort(),
    readonly: readonly.sort(),
    hidden,
    ownFolders: existing(policy.ownFolders),
    isTmpWritable: !policy.disableTmpWrite,
    hasNetwork: policy.networkAccess,
  };
}

/**
 * What keeps a path meaning what it means now. A link can't be mounted, and neither can what is missing: for those,
 * the folder that holds the name becomes read-only.
 */
function guardsOf(path: string, linksFollowed = 0): { readonly: string[]; passed: string[] } {
  const steps = pathsDownTo(path);
  for (const [index, step] of steps.entries()) {
    const found = attemptSync(() => lstatSync(step));
    if (found.ok && !found.value.isSymbolicLink()) continue;
    const own = { readonly: [dirname(step)], passed: steps.slice(0, index - 1) };
    if (!found.ok || linksFollowed === MOST_LINKS) return own;
    const target = resolve(dirname(step), readlinkSync(step));
    const further = guardsOf(
      join(target, ...steps.slice(index + 1).map((later) => basename(later))),
      linksFollowed + 1,
    );
    return { readonly: [...own.readonly, ...further.readonly], passed: [...own.passed, ...further.passed] };
  }
  return { readonly: [path], passed: steps.slice(0, -1) };
}

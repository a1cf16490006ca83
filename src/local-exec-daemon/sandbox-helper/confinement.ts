import { globSync, lstatSync, readlinkSync } from 'node:fs';
import { basename, dirname, join, resolve } from 'node:path';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { type HelperPolicy, writablePathsOf } from '../sandbox/helperArguments.ts';
import {
  isFolderPrefix,
  outermostOf,
  pathsDownTo,
  realLocationOf,
  realPathOf,
  unique,
} from '../sandbox/paths.ts';
import { hiddenEntriesOf } from '../sandbox/readOnlyPaths.ts';
import { nestedRepositoriesOf } from './nestedRepositories.ts';

const MOST_LINKS = 40;
/** Each takes several mounts, and each mount takes longer than the one before it. */
const MOST_REPOSITORIES = 300;

/** A policy, applied to the disk as it is now. Later members overrule earlier ones. */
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
  /** The home folder, if the command may write there. What is hidden in it stays as it is. */
  home: string | undefined;
  /** Replaces the home folder on systems where the sandbox works with mounts. */
  homeStandIn: string | undefined;
  isTmpWritable: boolean;
  hasNetwork: boolean;
  store: string;
}

export function planConfinement(policy: HelperPolicy): Confinement {
  const existing = (paths: string[]) => unique(paths.flatMap((path) => realPathOf(path) ?? []));
  const workspace = realLocationOf(policy.cwd);
  const hidden = existing([...policy.hiddenPaths, ...globSync(policy.ignoreMapping)]);
  if (hidden.some((folder) => isFolderPrefix(folder, workspace)))
    throw new Error("A confined command can't work in the app's own folders");

  const granted = existing(writablePathsOf(policy));
  const protectedPaths = [
    ...policy.additionalReadonlyPaths,
    ...policy.hiddenPaths,
    ...hiddenEntriesOf(policy.home),
  ];
  const protectedLocations = protectedPaths.map(realLocationOf);
  const isProtected = (folder: string) => protectedLocations.some((path) => isFolderPrefix(path, folder));
  const writable = granted.filter((folder) => !isProtected(folder));
  const isWritable = (path: string) => writable.some((folder) => isFolderPrefix(folder, path));

  // A repository for which the policy has no finer rules is read-only as a whole.
  const repositories = coarsened(
    writable
      .flatMap((folder) => nestedRepositoriesOf(folder, isProtected))
      .filter((git) => !protectedLocations.some((path) => isFolderPrefix(git, path))),
  );
  const { home, homeStandIn } = policy;
  const isHomeWritable = home !== undefined && isWritable(home) && !isProtected(home);
  // Except on macOS, only a stand-in keeps new hidden entries out of the home folder.
  const isHomeOpen = isHomeWritable && (homeStandIn !== undefined || process.platform === 'darwin');
  const isNameGuarded = (path: string, isLink: boolean) =>
    isHomeOpen &&
    dirname(path) === home &&
    (basename(path).startsWith('.') || (isLink && homeStandIn !== undefined));

  const guards = [...protectedPaths, ...repositories].map((path) => guardsOf(path, isNameGuarded));
  const readonly = outermostOf(
    unique([
      ...guards.flatMap((guard) => guard.readonly).filter(isWritable),
      ...(isHomeWritable && !isHomeOpen ? [home] : []),
    ]),
  );
  return {
    readable: policy.readBoundary === 'workspace' ? policy.hardcodedReadPaths : undefined,
    workspace,
    writable,
    pinned: unique(guards.flatMap((guard) => guard.passed))
      .filter((path) => isWritable(path) && !writable.includes(path))
      .filter((path) => !readonly.some((folder) => isFolderPrefix(folder, path)))
      .sort(),
    readonly: readonly.sort(),
    hidden,
    ownFolders: existing(policy.ownFolders),
    home: isHomeOpen ? home : undefined,
    homeStandIn,
    isTmpWritable: !policy.disableTmpWrite,
    hasNetwork: policy.networkAccess,
    store: policy.store,
  };
}

/** If there are too many paths, replaces them by the folders that hold them, from the deepest up. */
function coarsened(paths: string[]): string[] {
  if (paths.length <= MOST_REPOSITORIES) return paths;
  const depthOf = (path: string) => path.split('/').length;
  const deepest = Math.max(...paths.map(depthOf));
  return coarsened(unique(paths.map((path) => (depthOf(path) === deepest ? dirname(path) : path))));
}

/**
 * What keeps a path leading where it leads now. A link can't be mounted, and neither can what is missing: for those,
 * the folder that holds the name becomes read-only, unless something else guards the names in it.
 */
function guardsOf(
  path: string,
  isNameGuarded: (path: string, isLink: boolean) => boolean,
  linksFollowed = 0,
): { readonly: string[]; passed: string[] } {
  const steps = pathsDownTo(path);
  for (const [index, step] of steps.entries()) {
    const found = attemptSync(() => lstatSync(step));
    if (found.ok && !found.value.isSymbolicLink()) continue;
    const readonly = isNameGuarded(step, found.ok) ? [] : [dirname(step)];
    const own = { readonly, passed: steps.slice(0, index - 1) };
    if (!found.ok || linksFollowed === MOST_LINKS) return own;
    const target = resolve(dirname(step), readlinkSync(step));
    const further = guardsOf(
      join(target, ...steps.slice(index + 1).map((later) => basename(later))),
      isNameGuarded,
      linksFollowed + 1,
    );
    return { readonly: [...own.readonly, ...further.readonly], passed: [...own.passed, ...further.passed] };
  }
  return { readonly: [path], passed: steps.slice(0, -1) };
}

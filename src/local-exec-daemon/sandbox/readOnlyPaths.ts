import { readdirSync, statSync } from 'node:fs';
import { basename, join } from 'node:path';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { pathsDownTo } from './paths.ts';
import type { PatternsByFolder } from './sandboxPolicy.ts';

interface ProtectedEntry {
  type: 'workspace' | 'git' | 'worktree' | 'absolute' | 'home';
  pattern: string;
  /** Content that means the same as a missing file. Entries without it are folders. */
  neutralContent?: string;
}

const file = (type: ProtectedEntry['type'], pattern: string, neutralContent = ''): ProtectedEntry => ({
  type,
  pattern,
  neutralContent,
});
const folder = (type: ProtectedEntry['type'], pattern: string): ProtectedEntry => ({ type, pattern });

/** What programs outside the sandbox run or trust. A command that can write one of these can get out of the sandbox. */
const PROTECTED_ENTRIES: readonly ProtectedEntry[] = [
  folder('git', 'hooks'),
  folder('git', 'modules'),
  file('git', 'config'),
  file('git', 'config.worktree'),
  // Names the folder from which Git takes hooks and configuration.
  file('git', 'commondir', '.\n'),
  folder('worktree', 'modules'),
  file('worktree', 'commondir'),
  file('worktree', 'gitdir'),
  file('worktree', 'config.worktree'),
  file('workspace', '.git'),
  folder('absolute', '/etc'),
  // Comes first on the PATH.
  folder('home', 'bin'),
  // Snaps keep here what other programs keep in hidden folders.
  folder('home', 'snap'),
];

const patternsOf = (type: ProtectedEntry['type']) =>
  PROTECTED_ENTRIES.filter((entry) => entry.type === type).map(({ pattern }) => pattern);

/** The protected paths that don't depend on the workspace. */
export function fixedProtectedPaths(home: string | undefined, platform: NodeJS.Platform): string[] {
  const listed = PROTECTED_ENTRIES.flatMap(({ type, pattern }) => {
    switch (type) {
      case 'workspace':
      case 'git':
      case 'worktree':
        return [];
      case 'absolute':
        return [pattern];
      case 'home':
        return home ? [join(home, pattern)] : [];
      default:
        throw new Error(`Unknown entry type: ${String(type)}`);
    }
  });
  return home && platform === 'darwin' ? [...listed, join(home, 'Library')] : listed;
}

/** Shells and editors load code from what begins with a dot, under names that no table knows. */
export function hiddenEntriesOf(home: string | undefined): string[] {
  const names = attemptSync(() => (home === undefined ? [] : readdirSync(home)));
  return (names.ok ? names.value : [])
    .filter((name) => name.startsWith('.'))
    .map((name) => join(home!, name));
}

/** Git may commit in a repository that these protect, but can't be made to run anything. */
export function workspaceWriteProtections(workspace: string): PatternsByFolder {
  const enclosing = pathsDownTo(workspace).find((path) => basename(path) === '.git');
  const gitFolder = enclosing ?? join(workspace, '.git');
  const found = attemptSync(() => statSync(gitFolder));
  if (!found.ok) return {};
  // In a worktree, `.git` is a file that names the real folder.
  return found.value.isDirectory()
    ? gitFolderProtections(gitFolder)
    : { [workspace]: patternsOf('workspace') };
}

export const gitFolderProtections = (gitFolder: string): PatternsByFolder => ({
  [gitFolder]: patternsOf('git'),
  ...Object.fromEntries(worktreeFoldersOf(gitFolder).map((worktree) => [worktree, patternsOf('worktree')])),
});

export function worktreeFoldersOf(gitFolder: string): string[] {
  const names = attemptSync(() => readdirSync(join(gitFolder, 'worktrees')));
  return names.ok ? names.value.map((name) => join(gitFolder, 'worktrees', name)) : [];
}

/** Undefined for a folder. */
export const neutralContentOf = (path: string): string | undefined =>
  PROTECTED_ENTRIES.find(({ pattern }) => pattern === basename(path))?.neutralContent;

import { readFile, stat } from 'node:fs/promises';
import { basename, dirname, join, resolve } from 'node:path';
import { commandEnvironment, withAbsoluteSearchPaths } from '../exec/commandEnvironment.ts';
import { spawnPromise } from '../exec/runHelperProgram.ts';
import {
  effectiveInsecurePolicy,
  effectiveReadonlyPolicy,
  effectiveReadWritePolicy,
  effectiveType,
  mergeMappings,
  type PolicyLayers,
} from './mergeLayers.ts';
import { isFolderPrefix, realLocationOf, realPathOf } from './paths.ts';
import { INSECURE_NONE, type SandboxPolicy } from './sandboxPolicy.ts';
import { gitFolderProtections, worktreeFoldersOf } from './readOnlyPaths.ts';

const GIT_TIMEOUT_MS = 5000;
/**
 * Git takes any folder with the right entries for a repository, and an earlier confined command could have made them
 * beside the user's documents. Nobody keeps documents in a folder of this name.
 */
const REPOSITORY_NAME = /\.(git|bare)$/;

export async function resolveSandboxPolicy(
  workspace: string,
  layers: PolicyLayers | undefined,
  deps = { stat, spawnPromise },
): Promise<{ policy: SandboxPolicy }> {
  if (!layers) return { policy: INSECURE_NONE };
  const type = effectiveType(layers);
  if (type === 'insecure_none') return effectiveInsecurePolicy(layers);
  if (type === 'workspace_readonly') return effectiveReadonlyPolicy(layers);

  const repository = await repositoryOf(workspace, deps).catch(() => undefined);
  if (!repository) return { policy: effectiveReadWritePolicy(layers, workspace) };
  const { common, otherCheckouts } = repository;
  const perRepo = {
    ...layers.perRepo,
    additionalReadwritePaths: [...(layers.perRepo?.additionalReadwritePaths ?? []), common],
    additionalReadonlyPaths: [...(layers.perRepo?.additionalReadonlyPaths ?? []), ...otherCheckouts],
    writeProtectionMapping: mergeMappings(
      layers.perRepo?.writeProtectionMapping,
      gitFolderProtections(common),
    ),
  };
  return { policy: effectiveReadWritePolicy({ ...layers, perRepo }, workspace) };
}

/** The repository behind a worktree, which writes its commits there. Undefined for any other workspace. */
async function repositoryOf(
  workspace: string,
  deps: { stat: typeof stat; spawnPromise: typeof spawnPromise },
): Promise<{ common: string; otherCheckouts: string[] } | undefined> {
  const gitFile = join(workspace, '.git');
  if (!(await deps.stat(gitFile)).isFile()) return undefined;
  const [printed] = await deps.spawnPromise('git', ['rev-parse', '--git-common-dir'], {
    cwd: workspace,
    env: withAbsoluteSearchPaths(commandEnvironment()),
    timeout: GIT_TIMEOUT_MS,
    split: true,
  });
  const common = resolve(workspace, printed.trim());
  if (!REPOSITORY_NAME.test(basename(realLocationOf(common)))) return undefined;
  const gitFiles = await Promise.all(
    worktreeFoldersOf(common).map(async (worktree) => {
      const known = await readFile(join(worktree, 'gitdir'), 'utf8').catch(() => '');
      return known && realPathOf(resolve(worktree, known.trim()));
    }),
  );
  // An earlier confined command may have written that file, to be let into a repository of its choice. A real
  // worktree is also known to its repository.
  const own = join(realLocationOf(workspace), '.git');
  if (!gitFiles.includes(own)) return undefined;
  // A bare repository often holds its worktrees.
  const otherCheckouts = gitFiles
    .flatMap((path) => (path && path !== own ? dirname(path) : []))
    .filter(
      (folder) => isFolderPrefix(realLocationOf(common), folder) && !isFolderPrefix(folder, dirname(own)),
    );
  return { common, otherCheckouts };
}

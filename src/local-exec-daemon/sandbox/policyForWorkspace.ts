import { readFile, stat } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { commandEnvironment, withAbsoluteSearchPaths } from '../exec/commandEnvironment.ts';
import { spawnPromise } from '../exec/runProcess.ts';
import {
  effectiveInsecurePolicy,
  effectiveReadonlyPolicy,
  effectiveReadWritePolicy,
  effectiveType,
  mergeMappings,
  type PolicyLayers,
} from './mergeLayers.ts';
import { realLocationOf } from './paths.ts';
import { INSECURE_NONE, type SandboxPolicy } from './sandboxPolicy.ts';
import { gitFolderProtections, worktreeFoldersOf } from './protectedPaths.ts';

const GIT_TIMEOUT_MS = 5000;

export async function resolveSandboxPolicy(
  workspace: string,
  layers: PolicyLayers | undefined,
  deps = { stat, spawnPromise },
): Promise<{ policy: SandboxPolicy }> {
  if (!layers) return { policy: INSECURE_NONE };
  const type = effectiveType(layers);
  if (type === 'insecure_none') return effectiveInsecurePolicy(layers);
  if (type === 'workspace_readonly') return effectiveReadonlyPolicy(layers);

  const common = await commonGitFolderOf(workspace, deps).catch(() => undefined);
  if (!common) return { policy: effectiveReadWritePolicy(layers, workspace) };
  const perRepo = {
    ...layers.perRepo,
    additionalReadwritePaths: [...(layers.perRepo?.additionalReadwritePaths ?? []), common],
    writeProtectionMapping: mergeMappings(
      layers.perRepo?.writeProtectionMapping,
      gitFolderProtections(common),
    ),
  };
  return { policy: effectiveReadWritePolicy({ ...layers, perRepo }, workspace) };
}

/** Only for a worktree, whose commits are written outside of it. */
async function commonGitFolderOf(
  workspace: string,
  deps: { stat: typeof stat; spawnPromise: typeof spawnPromise },
) {
  const gitFile = join(workspace, '.git');
  if (!(await deps.stat(gitFile)).isFile()) return undefined;
  const [printed] = await deps.spawnPromise('git', ['rev-parse', '--git-common-dir'], {
    cwd: workspace,
    env: withAbsoluteSearchPaths(commandEnvironment()),
    timeout: GIT_TIMEOUT_MS,
    split: true,
  });
  const common = resolve(workspace, printed.trim());
  // An earlier confined command may have written that file, to be let into a repository of its choice. A real
  // worktree is also known to its repository.
  for (const worktree of worktreeFoldersOf(common)) {
    const known = await readFile(join(worktree, 'gitdir'), 'utf8').catch(() => '');
    if (realLocationOf(resolve(worktree, known.trim())) === join(realLocationOf(workspace), '.git'))
      return common;
  }
  return undefined;
}

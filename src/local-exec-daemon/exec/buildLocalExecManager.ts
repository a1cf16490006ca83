import { confineToLocalExecRoot, isInside, terminalsFolderOf } from '../files/confine.ts';
import { requireWorkingFolder } from '../files/openConfined.ts';
import { INSECURE_NONE } from '../sandbox/sandboxPolicy.ts';
import { daemonSandboxHelper, type SandboxHelper } from '../sandbox/support.ts';
import { createTerminalExecutor } from '../shell/terminalExecutor.ts';
import { ExecManager, ExecResourceRegistry } from './execManager.ts';
import { BackgroundShellExecutor } from './executors/backgroundShellExecutor.ts';
import { BackgroundShells } from './executors/backgroundShells.ts';
import { LsExecutor } from './executors/lsExecutor.ts';
import { openOutputFiles, type OutputFiles } from '../shell/outputFiles.ts';
import { ReadExecutor } from './executors/readExecutor.ts';
import { ShellExecutor } from './executors/shellExecutor.ts';
import { ShellStreamExecutor } from './executors/shellStreamExecutor.ts';
import { DefaultIgnoreService } from './ignoreService.ts';
import { DefaultPermissionService } from './permissionService.ts';

export interface LocalExecManager extends Pick<ExecManager, 'handle'> {
  /** Ends the commands that run in the background. */
  close(): Promise<void>;
}

export interface LocalExecOptions {
  /** The app's own data, which no read reaches, and confined commands can neither read nor write. */
  privateFolders?: readonly string[];
  sandboxHelper?: SandboxHelper;
  outputFiles?: OutputFiles;
}

export function buildLocalExecManager(
  root: string,
  maxFileBytes: number,
  {
    privateFolders = [],
    sandboxHelper = daemonSandboxHelper(),
    outputFiles = openOutputFiles(terminalsFolderOf(root)),
  }: LocalExecOptions = {},
): LocalExecManager {
  const permissions = new DefaultPermissionService();
  permissions.setShouldBlockShellCommand(async (context, { requestedPolicy = INSECURE_NONE }) => {
    const reason = await context.askConsent();
    return reason === undefined ? { kind: 'allow', policy: requestedPolicy } : { kind: 'block', reason };
  });
  const ignore = new DefaultIgnoreService();
  // Hiding such a folder would hide the root. The rest of it lies outside every workspace, and stays read-only.
  const holdsRoot = (folder: string) => isInside(folder, root) && !isInside(root, folder);

  const shell = new ShellExecutor({
    terminal: createTerminalExecutor({ env: { MIVREN_AGENT: '1', TAMB_AGENT: '1' } }).clone(root),
    permissions,
    ignore,
    sandbox: {
      helper: sandboxHelper,
      root,
      privateFolders: privateFolders.filter((folder) => !holdsRoot(folder)),
    },
    keepBackgroundJobs: true,
  });
  const background = new BackgroundShellExecutor(new BackgroundShells(shell, outputFiles));
  const stream = new ShellStreamExecutor(shell, background.getManager(), outputFiles);
  const read = new ReadExecutor(permissions, { root, privateFolders }, maxFileBytes);
  const ls = new LsExecutor(permissions, ignore, { root, privateFolders });

  const registry = new ExecResourceRegistry();
  registry.register('shellStreamArgs', {
    async *execute(context, args) {
      const workingDirectory = await requireWorkingFolder(root, args.workingDirectory);
      yield* stream.execute(context, { ...args, workingDirectory });
    },
  });
  registry.register('backgroundShellSpawnArgs', {
    async execute(context, args) {
      const workingDirectory = await requireWorkingFolder(root, args.workingDirectory);
      return background.execute(context, { ...args, workingDirectory });
    },
  });
  registry.register('readArgs', {
    execute: async (_context, args) =>
      read.execute({ ...args, path: await confineToLocalExecRoot(root, args.path) }),
  });
  registry.register('lsArgs', {
    execute: async (_context, args) =>
      ls.execute({ ...args, path: await confineToLocalExecRoot(root, args.path) }),
  });

  const manager = ExecManager.fromResources(registry);
  return {
    handle: (context, message) => manager.handle(context, message),
    close: () => background.getManager().close(),
  };
}

import type { ChildProcess, StdioOptions } from 'node:child_process';
import { errorMessage } from '../../foundation/errors/errorText.ts';
import { SANDBOX_MARKER } from '../../foundation/model/bots/botSecretRules.ts';
import { quotePosix } from '../exec/armedSpawn.ts';
import { commandEnvironment, withAbsoluteSearchPaths } from '../exec/commandEnvironment.ts';
import { log } from '../exec/log.ts';
import { startProcess } from '../exec/startProcess.ts';
import { appPathsOf } from './appPaths.ts';
import { prepareTemporaryFolders } from './buildCaches.ts';
import { prepareNodeCompileCacheFolders } from './compileCacheFolders.ts';
import { helperArguments, toHelperPolicy, writablePathsOf } from './helperArguments.ts';
import { awaitEndInside, whileOthersHoldStill } from './holdStill.ts';
import { layHomeStandIn } from './homeStandIn.ts';
import { passesLink, realLocationOf } from './paths.ts';
import { layPlaceholders } from './placeholders.ts';
import type { SandboxPolicy } from './sandboxPolicy.ts';
import { programFoldersOf } from './programFolders.ts';
import type { SandboxHelper } from './support.ts';

/** Holds statements that set the sandbox's variables again, after a shell has restored the user's. */
export const TEMP_RESTORE_VARIABLE = '__MIVREN_SANDBOX_TEMP_RESTORE';
const OWNED_NAMES_VARIABLE = '__MIVREN_SANDBOX_OWNED_ENV';

/** Addresses of programs outside, which a confined command can't reach. */
const OUTSIDE_ADDRESSES = ['DBUS_SESSION_BUS_ADDRESS', 'SSH_AUTH_SOCK', 'DISPLAY', 'WAYLAND_DISPLAY'];

export interface CommandOptions {
  cwd?: string | undefined;
  env?: NodeJS.ProcessEnv | undefined;
  shell?: true | string;
  stdio?: StdioOptions;
  detached?: boolean;
}

export interface Sandbox {
  helper: SandboxHelper;
  /** Inside it, no confined command is let through a link. */
  root: string;
  /** The app's own data: consent, keys and credentials. No confined command reads or writes there. */
  privateFolders: readonly string[];
  /** Called before the command's exit is reported, if it has made hidden entries in the home folder: they are gone. */
  onDropped?: (names: string[]) => void;
}

export function spawnSandboxed(
  command: string,
  args: readonly string[],
  options: CommandOptions,
  policy: SandboxPolicy,
  { helper, root, privateFolders, onDropped }: Sandbox,
): ChildProcess {
  if (policy.type !== 'workspace_readwrite' && policy.type !== 'workspace_readonly')
    throw new Error('Expected workspace_readwrite or workspace_readonly policy');
  const cwd = options.cwd ?? process.cwd();
  try {
    if (!helper.path) throw new Error(helper.unsupportedReason());
    const confinement = toHelperPolicy(policy, policy.sandboxWorkspaceRoot ?? cwd);
    const compileCaches = prepareNodeCompileCacheFolders({ log: log.info });
    const temporary = confinement.disableTmpWrite
      ? undefined
      : prepareTemporaryFolders(confinement.cwd, policy.enableSharedBuildCache ?? false);
    const { home } = confinement;
    const programs = home === undefined ? [] : programFoldersOf(home, realLocationOf(confinement.cwd));
    const appPaths = appPathsOf(helper.path, writablePathsOf(confinement));
    confinement.additionalReadonlyPaths.push(...compileCaches, ...appPaths, ...programs);
    confinement.hiddenPaths.push(confinement.store, ...privateFolders);
    confinement.ownFolders.push(...(temporary?.folders ?? []));

    const script = helper.path;
    return whileOthersHoldStill(() => {
      const linked = [confinement.cwd, ...writablePathsOf(confinement)].find((path) =>
        passesLink(root, path),
      );
      if (linked !== undefined) throw new Error(`The path ${linked} leads through a link`);
      // In this order, so that the stand-in treats the placeholders like the home folder's own entries.
      const laid = [layPlaceholders(confinement), layHomeStandIn(confinement, onDropped)];
      const remove = () => laid.toReversed().forEach((part) => part.dispose());
      try {
        const line = helperArguments(confinement, commandLineOf(command, args, options.shell));
        const child = startProcess(process.execPath, [script, ...line], {
          cwd,
          env: withAbsoluteSearchPaths(sandboxEnvironment(options.env, temporary?.env)),
          stdio: options.stdio ?? 'pipe',
          detached: options.detached,
        });
        if (child.pid === undefined) remove();
        return child.once('exit', () => {
          if (awaitEndInside(child)) remove();
        });
      } catch (error) {
        remove();
        throw error;
      }
    });
  } catch (error) {
    throw new Error(`Failed to spawn sandboxed process: ${errorMessage(error)}`, { cause: error });
  }
}

function commandLineOf(command: string, args: readonly string[], shell: CommandOptions['shell']): string[] {
  if (!shell) return [command, ...args];
  const [usual, flag] = process.platform === 'win32' ? ['cmd.exe', '/c'] : ['/bin/sh', '-c'];
  return [shell === true ? usual : shell, flag, [command, ...args].join(' ')];
}

export function sandboxEnvironment(
  given: NodeJS.ProcessEnv | undefined,
  temporary: Record<string, string> | undefined,
): NodeJS.ProcessEnv {
  const env: NodeJS.ProcessEnv = {
    ...commandEnvironment(),
    ...given,
    [SANDBOX_MARKER]: 'native',
    ...temporary,
  };
  // Drops variables that would load code into the helper before it has confined anything.
  for (const name of Object.keys(env))
    if (/^(LD_(PRELOAD|AUDIT)|DYLD_.*|NODE_OPTIONS)$/.test(name)) delete env[name];
  for (const name of OUTSIDE_ADDRESSES) delete env[name];
  if (temporary)
    env[TEMP_RESTORE_VARIABLE] = Object.entries(temporary)
      .map(([name, value]) => `builtin export ${name}=${quotePosix(value)}`)
      .join('; ');
  env[OWNED_NAMES_VARIABLE] = [SANDBOX_MARKER, ...Object.keys(temporary ?? {})].join(' ');
  return env;
}

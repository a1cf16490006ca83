import { ChildProcess, type SpawnOptions } from 'node:child_process';
import { existsSync } from 'node:fs';
import { findSystemErrno } from '../../foundation/errors/errorCause.ts';

/** An armed process starts every command under a program that accounts for its resources. */
export type SpawnArming =
  | { kind: 'unarmed' }
  | { kind: 'armed'; executable: string; argumentPrefix: readonly string[]; workloadCgroupDir: string };

const SHELL = '/bin/sh';
const HOP_NAME = 'mivren-hop';
const ENTER_AND_RUN = 'cd -- "$1" || exit 126; shift; exec "$@"';

export const quotePosix = (text: string): string => `'${text.replaceAll("'", `'\\''`)}'`;

/**
 * Spawning blocks until the child has entered its folder, which takes for ever on a stalled network drive. A command
 * that hops starts in "/" and has a shell enter the folder for it.
 */
export function armedSpawn(
  arming: SpawnArming,
  track: (child: ChildProcess) => void,
  { isHoppingEnabled = false } = {},
) {
  return <Result extends ChildProcess | Promise<unknown>>(
    spawn: (command: string, args: readonly string[], options: SpawnOptions) => Result,
    command: string,
    args: readonly string[],
    options: SpawnOptions,
  ): Result => {
    const start = (program: string, programArgs: readonly string[], programOptions: SpawnOptions) => {
      const result = spawn(program, programArgs, programOptions);
      if (result instanceof ChildProcess) track(result);
      return result;
    };

    const hopCwd = isHoppingEnabled && !options.shell ? options.cwd : undefined;
    if (typeof hopCwd !== 'string' || !hopCwd.startsWith('/'))
      return arming.kind === 'armed'
        ? start(arming.executable, [...arming.argumentPrefix, command, ...args], options)
        : start(command, args, options);

    const joinCgroup =
      arming.kind === 'armed'
        ? `echo $$ >${quotePosix(`${arming.workloadCgroupDir}/cgroup.procs`)} || exit 126; `
        : '';
    const nameFolder = (error: unknown) => nameHopFolder(error, hopCwd);
    try {
      const result = start(SHELL, ['-c', joinCgroup + ENTER_AND_RUN, HOP_NAME, hopCwd, command, ...args], {
        ...options,
        cwd: '/',
      });
      // These listeners are the first to hear of a failure, so they amend it before anybody else reads it.
      if (result instanceof ChildProcess) result.prependListener('error', nameFolder);
      else result.catch(nameFolder);
      return result;
    } catch (error) {
      nameFolder(error);
      throw error;
    }
  };
}

function nameHopFolder(error: unknown, folder: string): void {
  if (error instanceof Error && findSystemErrno(error) === 'ENOENT' && !existsSync(folder))
    error.message = `Could not enter the working folder ${folder}`;
}

import { quotePosix } from '../exec/armedSpawn.ts';
import { COMMAND_ID_VARIABLE } from '../exec/processTree.ts';
import { TEMP_RESTORE_VARIABLE } from '../sandbox/spawnSandboxed.ts';
import { captureState, type ShellOptions, type WaitOptions } from './captureState.ts';
import { dumpRedirection, forgetInherited, posixScript, READ_SCRIPT } from './posixScript.ts';
import { readDumpBetween } from './stateDump.ts';
import type { ShellDialect, TerminalExecutor } from './terminal.ts';
import { findBash } from './userShell.ts';

const MARKERS = { start: '__MIVREN_BASH_STATE_START__', end: '__MIVREN_BASH_STATE_END__' };

/**
 * Uses only built-ins, since it runs after every command. Carries only harmless `set` options: with `errexit` or
 * `xtrace`, one command would spoil all later ones. Leaves out a folder with a line break in its name, which would turn
 * the rest of that name into state, and so into code.
 */
const PRELUDE = String.raw`dump_bash_state() {
  \builtin set +aeuvx
  \builtin unset -f dump_bash_state
  \builtin printf '%s\n' ${MARKERS.start}
  case $PWD in *$'\n'*) \builtin echo ;; *) \builtin printf '%s\n' "$PWD" ;; esac
  \builtin declare -f
  \builtin export -p
  \builtin shopt -p
  \builtin shopt -po noclobber noglob physical pipefail
  \builtin umask -p
  \builtin alias -p
  \builtin printf '\n%s\n' ${MARKERS.end}
};`;

function bashDialect(program: string, isWindows: boolean): ShellDialect {
  return {
    program,
    args: ['--noprofile', '--norc', '-O', 'extglob', '-c', READ_SCRIPT],
    dumpsToFile: isWindows,
    script(run) {
      const redirection = dumpRedirection(run);
      return posixScript([
        forgetInherited(run),
        `builtin eval ${quotePosix(run.state)} >/dev/null 2>&1`,
        `builtin export ${COMMAND_ID_VARIABLE}=${run.commandId}`,
        `builtin eval "\${${TEMP_RESTORE_VARIABLE}-}"`,
        `builtin cd -- ${quotePosix(run.cwd)} || builtin exit`,
        `builtin eval -- ${quotePosix(run.command)} 3>&-`,
        ...(redirection
          ? [
              `{ __mivren_status=$?; ${PRELUDE} dump_bash_state ${redirection}; } 2>/dev/null`,
              'builtin exit $__mivren_status',
            ]
          : []),
      ]);
    },
    readDump(text) {
      const dump = readDumpBetween(text, MARKERS);
      // On Windows, bash gives its folder in a form that no other program can use.
      return dump && isWindows ? { ...dump, cwd: '' } : dump;
    },
  };
}

export async function initBashState(
  options: ShellOptions = {},
  wait: WaitOptions = {},
): Promise<TerminalExecutor> {
  const program = findBash(options.userTerminalHint);
  if (!program) throw new Error("Can't find Bash");
  const dialect = bashDialect(program, process.platform === 'win32');
  return captureState(
    {
      shellName: 'bash',
      dialect,
      flags: ['-O', 'extglob'],
      prelude: PRELUDE,
      dumpFunction: 'dump_bash_state',
    },
    options,
    wait,
  );
}

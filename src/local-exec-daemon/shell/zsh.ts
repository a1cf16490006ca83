import { quotePosix } from '../exec/armedSpawn.ts';
import { COMMAND_ID_VARIABLE } from '../exec/processTree.ts';
import { TEMP_RESTORE_VARIABLE } from '../sandbox/spawnSandboxed.ts';
import { captureState, type ShellOptions, type WaitOptions } from './captureState.ts';
import { dumpRedirection, forgetInherited, posixScript, READ_SCRIPT } from './posixScript.ts';
import { type DumpMarkers, readDumpBetween } from './stateDump.ts';
import type { ShellDialect, TerminalExecutor } from './terminal.ts';
import { findZsh } from './userShell.ts';

interface ZshVariant {
  shellName: string;
  dumpFunction: string;
  markers: DumpMarkers;
  prelude: string;
  /** Turns the dumped state into statements. */
  statements(state: string): string;
}

/** Options that belong to one shell process, or with which one command would spoil all later ones. */
const UNCARRIED_OPTIONS =
  '(no|)(interactive|login|monitor|zle|shinstdin|singlecommand|privileged|restricted|rcs|exec|errexit|errreturn|unset|xtrace|verbose|localoptions)';

/** A folder with a line break in its name would turn the rest of that name into state. */
const PRINT_FOLDER = String.raw`if [[ $PWD == *$'\n'* ]]; then \builtin print; else \builtin print -r -- $PWD; fi`;
const PRINT_VARIABLES =
  'for name in ${(k)parameters[(R)(scalar|integer)*-export*]}; do ' +
  '[[ $name == _ || $parameters[$name] == *readonly* ]] || \\builtin print -r -- "builtin export $name=${(qq)${(P)name}}"; done';

const FULL_MARKERS = { start: '__MIVREN_ZSH_STATE_START__', end: '__MIVREN_ZSH_STATE_END__' };
const FULL: ZshVariant = {
  shellName: 'zsh',
  dumpFunction: 'dump_zsh_state',
  markers: FULL_MARKERS,
  prelude: `dump_zsh_state() {
  \\builtin local set_options="$(\\builtin setopt)" name
  \\builtin emulate -L zsh -o no_xtrace
  \\builtin unfunction dump_zsh_state
  for name in base64 tr; do
    \\builtin whence -p $name >/dev/null && continue
    \\builtin print -r -- "Shell state not saved: $name is not on PATH" >&2
    return 0
  done
  if ! \\command base64 </dev/null >/dev/null 2>&1; then
    \\builtin print -r -- "Shell state not saved: the environment is too large to run commands" >&2
    return 0
  fi
  \\builtin print -r -- ${FULL_MARKERS.start}
  ${PRINT_FOLDER}
  {
    ${PRINT_VARIABLES}
    \\builtin print -r -- "fpath=(\${(j: :)\${(@qq)fpath}})"
    \\builtin functions
    for name in \${(f)set_options}; do [[ $name == ${UNCARRIED_OPTIONS} ]] || \\builtin print -r -- "builtin setopt $name"; done
    \\builtin alias -L
  } | \\command base64 | \\command tr -d '\\n'
  \\builtin print -r -- $'\\n'${FULL_MARKERS.end}
};`,
  statements: (state) => Buffer.from(state, 'base64').toString(),
};

const LIGHT_MARKERS = { start: '__MIVREN_ZSH_LIGHT_STATE_START__', end: '__MIVREN_ZSH_LIGHT_STATE_END__' };
/** Carries variables and aliases only, for a shell whose functions take long to restore. */
const LIGHT: ZshVariant = {
  shellName: 'zsh-light',
  dumpFunction: 'dump_zsh_state_light',
  markers: LIGHT_MARKERS,
  prelude: `dump_zsh_state_light() {
  \\builtin emulate -L zsh -o no_xtrace
  \\builtin local name
  \\builtin print -r -- ${LIGHT_MARKERS.start}
  ${PRINT_FOLDER}
  ${PRINT_VARIABLES}
  \\builtin alias -L
  \\builtin print -r -- $'\\n'${LIGHT_MARKERS.end}
};`,
  statements: (state) => state,
};

function zshDialect(
  program: string,
  { prelude, dumpFunction, markers, statements }: ZshVariant,
): ShellDialect {
  return {
    program,
    args: ['-f', '-o', 'extendedglob', '-c', READ_SCRIPT],
    dumpsToFile: false,
    script(run) {
      const redirection = dumpRedirection(run);
      return posixScript([
        forgetInherited(run),
        // Zsh has aliases of its own, and a function of the same name wouldn't parse.
        "builtin unalias -m '*'",
        `builtin eval ${quotePosix(statements(run.state))} >/dev/null 2>&1`,
        `builtin export ${COMMAND_ID_VARIABLE}=${run.commandId}`,
        `builtin eval "\${${TEMP_RESTORE_VARIABLE}-}"`,
        `builtin cd -q -- ${quotePosix(run.cwd)} || builtin exit`,
        `builtin eval ${quotePosix(` ${run.command}`)} 3>&-`,
        ...(redirection
          ? [
              `{ __mivren_status=$?; builtin set +x; } 2>/dev/null`,
              `${prelude} ${dumpFunction} ${redirection}`,
              'builtin exit $__mivren_status',
            ]
          : []),
      ]);
    },
    readDump: (text) => readDumpBetween(text, markers),
  };
}

const initializerOf =
  (variant: ZshVariant) =>
  (options: ShellOptions = {}, wait: WaitOptions = {}): Promise<TerminalExecutor> =>
    captureState(
      {
        ...variant,
        dialect: zshDialect(findZsh(options.userTerminalHint), variant),
        flags: ['-o', 'extendedglob'],
      },
      options,
      wait,
    );

export const initZshState = initializerOf(FULL);
export const initZshLightState = initializerOf(LIGHT);

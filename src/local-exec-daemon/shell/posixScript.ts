import { quotePosix } from '../exec/armedSpawn.ts';
import type { ShellRun } from './terminal.ts';

/** Descriptor 3 is the shell's alone: the command and its jobs don't get it. */
export function dumpRedirection({ dump }: ShellRun): string | undefined {
  if (dump.kind === 'none') return undefined;
  return dump.kind === 'file' ? `>|${quotePosix(dump.path.replaceAll('\\', '/'))}` : '>&3';
}

/**
 * One group is parsed whole before any of it runs: a script that was cut short does nothing, and the user's aliases
 * can't reach its lines. A command that waits for input finds its end at once.
 */
export const posixScript = (lines: (string | undefined)[]): string =>
  ['{', 'exec </dev/null', ...lines.filter((line) => line !== undefined), '}'].join('\n');

export const READ_SCRIPT = 'eval "$(command -p cat)"';

/** A state names every exported variable, so one that it lacks was unset by a command or a start-up file. */
export function forgetInherited({ state, inheritedNames }: ShellRun): string | undefined {
  const names = inheritedNames.filter((name) => /^[A-Za-z]\w*$/.test(name));
  return state === '' ? undefined : `builtin unset -v ${names.join(' ')} 2>/dev/null`;
}

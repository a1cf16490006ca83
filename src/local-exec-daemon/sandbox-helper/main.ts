// The command inherits the standard streams as they are. So nothing that is imported here may open them, as importing
// `node:process` does: a program that reads from one would fail where it should wait.
import { errorMessage } from '../../foundation/errors/errorText.ts';
import { readHelperArguments } from '../sandbox/helperArguments.ts';
import { bubblewrapCommand } from './bubblewrap.ts';
import { planConfinement } from './confinement.ts';
import { seatbeltCommand } from './seatbelt.ts';

/** Exit code that shells give for a program that was found but couldn't be run. */
const NOT_RUN = 126;

try {
  const { policy, command } = readHelperArguments(process.argv.slice(2));
  const confinement = planConfinement(policy);
  const line =
    process.platform === 'darwin'
      ? seatbeltCommand(confinement, command)
      : bubblewrapCommand(confinement, command, process.cwd());
  if (!process.execve) throw new Error('This system has no sandbox');
  // Node ignores these signals, and the command would inherit that. A handler doesn't survive the exec.
  for (const signal of ['SIGPIPE', 'SIGXFSZ'] as const) process.on(signal, () => {});
  process.execve(line[0], line);
} catch (error) {
  console.error(errorMessage(error));
  process.exit(NOT_RUN);
}

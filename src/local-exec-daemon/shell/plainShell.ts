import { quotePosix } from '../exec/armedSpawn.ts';
import { dumpRedirection, posixScript, READ_SCRIPT } from './posixScript.ts';
import { readDumpBetween } from './stateDump.ts';
import type { ShellDialect } from './terminal.ts';

const MARKERS = { start: '__MIVREN_FOLDER_START__', end: '__MIVREN_FOLDER_END__' };

/** For users whose own shell isn't supported. It carries over nothing but the working folder. */
export const plainShell: ShellDialect = {
  program: '/bin/sh',
  args: ['-c', READ_SCRIPT],
  dumpsToFile: false,
  script(run) {
    const redirection = dumpRedirection(run);
    return posixScript([
      `eval ${quotePosix(` ${run.command}`)} 3>&-`,
      ...(redirection
        ? [
            `{ __mivren_status=$?; printf '%s\\n' ${MARKERS.start} "$PWD" ${MARKERS.end} ${redirection}; exit $__mivren_status; } 2>/dev/null`,
          ]
        : []),
    ]);
  },
  readDump(text) {
    const dump = readDumpBetween(text, MARKERS);
    return dump && { cwd: dump.state === '' ? dump.cwd : '', state: '' };
  },
};

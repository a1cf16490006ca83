import { execFile } from 'node:child_process';
import { accessSync, constants, mkdirSync, writeFileSync } from 'node:fs';
import { delimiter, isAbsolute, join } from 'node:path';
import { promisify } from 'node:util';
import { nameOnDesktop } from '../../../foundation/system/nameOnDesktop.ts';
import { quoteExecArgument } from '../../../foundation/system/quoteExecArgument.ts';
import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import type { Facts } from '../../contract/facts.ts';
import type { Life } from '../../contract/life.ts';

const run = promisify(execFile);

/** Links reach the app through a desktop entry that the system's tool makes the handler of their scheme. */
export function createSchemeHandlers(
  facts: Facts,
  home: string,
  env: NodeJS.ProcessEnv,
): Life['handleScheme'] {
  const { XDG_DATA_HOME: data } = env;
  const folder = join(data && isAbsolute(data) ? data : join(home, '.local/share'), 'applications');
  const tool = findTool('xdg-mime', env);
  const work = createTaskQueue();

  return (scheme, program, args) => {
    if (!facts.isPackaged || !tool) return false;
    const file = `${nameOnDesktop(facts.appName)}-${scheme}.desktop`;
    try {
      mkdirSync(folder, { recursive: true });
      writeFileSync(join(folder, file), writeEntry(facts.appName, scheme, [program, ...args]));
    } catch {
      return false;
    }
    // One after the other: the tool writes the list of all handlers anew each time.
    void work.run(() => run(tool, ['default', file, `x-scheme-handler/${scheme}`]).catch(() => {}));
    return true;
  };
}

function findTool(name: string, env: NodeJS.ProcessEnv): string | null {
  for (const folder of (env.PATH ?? '').split(delimiter).filter(Boolean)) {
    const path = join(folder, name);
    try {
      accessSync(path, constants.X_OK);
      return path;
    } catch {
      // The next folder may have it.
    }
  }
  return null;
}

const writeEntry = (name: string, scheme: string, command: string[]) => `[Desktop Entry]
Type=Application
Name=${name}
Exec=${command.map(quoteExecArgument).join(' ')} %u
MimeType=x-scheme-handler/${scheme};
NoDisplay=true
Terminal=false
`;

import { spawn, type ChildProcess } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import type { Facts } from '../../contract/facts.ts';
import type { Life } from '../../contract/life.ts';
import { HOST_ALLOCATOR } from '../../../foundation/system/hostAllocator.ts';

/**
 * Its input ends with this process, which holds the other end. The browser must have ended as well, since it would
 * take the new process's window into a profile that it is closing.
 */
const STARTER = `
cat >/dev/null
while [ -e "/proc/$1" ] && ! grep -qs '^State:.*Z' "/proc/$1/status"; do sleep 0.05; done
shift
exec "$@" </dev/null
`;

export function createStartAgain(facts: Facts, browserPid: () => number | null): Life['startAgain'] {
  let starter: ChildProcess | null = null;

  return ({ program, args, env }) => {
    const command = program ? [program, ...args] : [facts.program, ...facts.entryArgs, ...args];
    accessSync(command[0]!, constants.X_OK);
    const next = spawn(
      '/bin/sh',
      ['-c', STARTER, 'start-again', String(browserPid() ?? 'none'), ...command],
      {
        detached: true,
        env: { ...process.env, ...HOST_ALLOCATOR, ...env },
        stdio: ['pipe', 'ignore', 'ignore'],
      },
    );
    next.on('error', () => {});
    if (next.pid === undefined) throw new Error('the process that restarts the app could not be started');
    next.unref();
    (next.stdin as unknown as { unref(): void }).unref();
    // The last wish counts: there is one next process.
    if (starter?.pid) process.kill(-starter.pid);
    starter = next;
  };
}

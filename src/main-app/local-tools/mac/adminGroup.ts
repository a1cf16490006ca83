import { execFile } from 'node:child_process';
import { userInfo } from 'node:os';
import { attemptSync } from '../../../foundation/attemptSync.ts';

const TIME_LIMIT_MS = 3000;

export type AdminGroupAnswer =
  | { account: 'admin' | 'standard' }
  | { failure: 'user-unavailable' | 'timed-out' | 'spawn-failed' | 'unreadable-output' };

/** Only an administrator can switch on the system's privacy settings. */
export async function checkAdminGroup(program = '/usr/sbin/dseditgroup'): Promise<AdminGroupAnswer> {
  const user = attemptSync(() => userInfo().username);
  if (!user.ok) return { failure: 'user-unavailable' };
  return new Promise((resolve) => {
    execFile(
      program,
      ['-o', 'checkmember', '-m', user.value, 'admin'],
      { timeout: TIME_LIMIT_MS },
      (error, stdout) => {
        // "No" comes with an exit code of its own.
        if (error && typeof error.code !== 'number')
          resolve({ failure: error.killed ? 'timed-out' : 'spawn-failed' });
        else if (stdout.startsWith('yes ')) resolve({ account: 'admin' });
        else resolve(stdout.startsWith('no ') ? { account: 'standard' } : { failure: 'unreadable-output' });
      },
    );
  });
}

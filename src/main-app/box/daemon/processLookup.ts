import { execFile } from 'node:child_process';
import { readFile } from 'node:fs/promises';
import { promisify } from 'node:util';
import { delayWith, type Clock } from '../../../foundation/clock.ts';
import { isLocalExecDaemonCommand } from '../../../contracts/daemon/handoff.ts';
import { isPid, isProcessAlive } from '../../../foundation/system/processAlive.ts';

const run = promisify(execFile);

interface Question {
  /** File in the folder that Linux keeps of each process. */
  file: string;
  /** A column of `ps`. */
  column: string;
  /** A member of what Windows answers. */
  member: string;
}

/** Null for a process that is gone, or that can't be asked. */
export const readProcessCommandLine = (pid: number): Promise<string | null> =>
  ask(pid, { file: 'cmdline', column: 'command=', member: 'CommandLine' });

export const readProcessName = (pid: number): Promise<string | null> =>
  ask(pid, { file: 'comm', column: 'comm=', member: 'Name' });

async function ask(pid: number, { file, column, member }: Question): Promise<string | null> {
  if (!isPid(pid)) return null;
  const kept = await readFile(`/proc/${pid}/${file}`, 'utf8').catch(() => '');
  if (kept) return kept.replaceAll('\0', ' ').trim() || null;
  const query = `(Get-CimInstance Win32_Process -Filter 'ProcessId = ${pid}').${member}`;
  const asked =
    process.platform === 'win32'
      ? run('powershell.exe', ['-NoProfile', '-NonInteractive', '-Command', query], {
          timeout: 5000,
          windowsHide: true,
        })
      : run('ps', ['-p', String(pid), '-o', column], { timeout: 2000 });
  return asked.then(
    ({ stdout }) => stdout.trim() || null,
    () => null,
  );
}

/** The system may have given the number of a daemon that has ended to another process. */
export const isLocalExecDaemonProcess = async (pid: number): Promise<boolean> =>
  isLocalExecDaemonCommand((await readProcessCommandLine(pid)) ?? '');

const GRACE_MS = 2_000;
const LOOK_EVERY_MS = 50;

/** Asks the process to end, and ends it when it doesn't. Settles once it is gone. */
export async function terminateProcessById(pid: number, clock: Clock): Promise<void> {
  for (const signal of ['SIGTERM', 'SIGKILL'] as const) {
    if (!isProcessAlive(pid)) return;
    process.kill(pid, signal);
    const until = clock.monotonicNow() + GRACE_MS;
    while (isProcessAlive(pid) && clock.monotonicNow() < until)
      await delayWith(clock, LOOK_EVERY_MS, { keepEventLoopAlive: true });
  }
}

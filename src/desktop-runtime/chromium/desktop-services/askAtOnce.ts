import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import type { BusObject } from './bus.ts';

const run = promisify(execFile);

/**
 * Asks on the session's bus with the desktop's own tool, whose output is the answer. A start has no time to load the
 * library for the bus.
 */
export async function askAtOnce(
  { service, path, interface: from }: BusObject,
  call: string,
  args: readonly string[],
  signal?: AbortSignal,
): Promise<string> {
  const object = ['--session', '--dest', service, '--object-path', path, '--method', `${from}.${call}`];
  const { stdout } = await run('gdbus', ['call', ...object, ...args], { signal, killSignal: 'SIGKILL' });
  return stdout;
}

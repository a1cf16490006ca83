import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { isMissingPathError } from '../../foundation/errors/errorCause.ts';
import { DISCOVERY_FILE, parseLocalExecDaemonDiscovery } from '../../contracts/daemon/discoveryRecord.ts';

/** What a look at other processes needs. Tests pass their own. */
export interface ProcessLook {
  isProcessAlive: (pid: number) => boolean;
  isTambHostProcess: (pid: number) => boolean;
}

export type HostLiveness = 'live' | 'absent' | 'unknown';

export type WriterLiveness =
  { kind: 'live'; pid: number; inflightCount: number } | { kind: 'absent' | 'unknown' };

/** Earlier versions kept the host's process id here. */
const HOST_PID_FILE = 'host.pid';

export function readLegacyHostLiveness(root: string, look: ProcessLook): HostLiveness {
  const text = readLegacyFile(root, HOST_PID_FILE);
  if (typeof text !== 'string') return text.kind;
  const pid = /^\d+$/.test(text.trim()) ? Number(text) : 0;
  if (pid < 1) return 'unknown';
  const found = attemptSync(() => look.isProcessAlive(pid) && look.isTambHostProcess(pid));
  if (!found.ok) return 'unknown';
  return found.value ? 'live' : 'absent';
}

export function readLegacyWriterLiveness(
  root: string,
  { isProcessAlive }: Pick<ProcessLook, 'isProcessAlive'>,
): WriterLiveness {
  const text = readLegacyFile(root, DISCOVERY_FILE);
  if (typeof text !== 'string') return text;
  const found = attemptSync(() => {
    const discovery = parseLocalExecDaemonDiscovery(JSON.parse(text));
    return discovery && { discovery, isAlive: isProcessAlive(discovery.pid) };
  });
  if (!found.ok || !found.value) return { kind: 'unknown' };
  const { discovery, isAlive } = found.value;
  if (!isAlive) return { kind: 'absent' };
  return { kind: 'live', pid: discovery.pid, inflightCount: discovery.inflightCount ?? 0 };
}

/** Throws where a process can't be asked for its command. The folder then stays where it is. */
export const isTambHostProcess = (pid: number): boolean =>
  /orvo-bot|tamb/i.test(readFileSync(`/proc/${pid}/cmdline`, 'utf8'));

function readLegacyFile(root: string, name: string): string | { kind: 'absent' | 'unknown' } {
  const read = attemptSync(() => readFileSync(join(root, name), 'utf8'));
  if (read.ok) return read.value;
  return { kind: isMissingPathError(read.error) ? 'absent' : 'unknown' };
}

import { readFileSync } from 'node:fs';
import {
  type LocalExecDaemonDiscovery,
  parseLocalExecDaemonDiscovery,
} from '../../contracts/daemon/discoveryRecord.ts';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { isMissingPathError } from '../../foundation/errors/errorCause.ts';
import { isProcessAlive } from '../../foundation/system/processAlive.ts';
import { parseJsonOrUndefined } from '../../foundation/validate/json.ts';

export type Probe =
  | { kind: 'absent' | 'unknowable'; record?: undefined }
  | { kind: 'alive' | 'dead'; record: LocalExecDaemonDiscovery };

export function probeDaemon(discoveryPath: string): Probe {
  const text = attemptSync(() => readFileSync(discoveryPath, 'utf8'));
  if (!text.ok) return { kind: isMissingPathError(text.error) ? 'absent' : 'unknowable' };
  const record = parseLocalExecDaemonDiscovery(parseJsonOrUndefined(text.value));
  if (!record) return { kind: 'unknowable' };
  return { kind: isProcessAlive(record.pid) ? 'alive' : 'dead', record };
}

import { win32 } from 'node:path';
import type { RequestContext } from '../../exec/context.ts';

/** Moments are wall-clock milliseconds, since two processes take them. */
export interface PowerShellRunTimings {
  spawnedAt: number;
  exitedAt: number;
  cleanupMs: number;
  executable: string;
  perLineStateDump: boolean;
  script?: { majorVersion: number; startedAt: number; restoredAt: number; commandDoneAt: number } | undefined;
}

export function recordPowerShellPhaseTimings(
  { instruments }: RequestContext,
  { spawnedAt, exitedAt, cleanupMs, executable, perLineStateDump, script }: PowerShellRunTimings,
): void {
  const isCore = script
    ? script.majorVersion >= 6
    : win32.basename(executable).toLowerCase().startsWith('pwsh');
  const inside = script && {
    start: script.startedAt - spawnedAt,
    restore: script.restoredAt - script.startedAt,
    command: script.commandDoneAt - script.restoredAt,
    dump: exitedAt - script.commandDoneAt,
  };
  const isSound = inside && Object.values(inside).every((ms) => ms >= 0);
  for (const [phase, ms] of Object.entries({
    process: exitedAt - spawnedAt,
    cleanup: cleanupMs,
    ...(isSound && inside),
  }))
    instruments.observe('shell.powershell_phase_ms', ms, {
      phase,
      shell_kind: isCore ? 'pwsh' : 'powershell51',
      dump_mode: perLineStateDump ? 'per_line' : 'single_write',
    });
}

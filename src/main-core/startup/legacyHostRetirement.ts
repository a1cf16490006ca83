import type { DesktopRuntime } from '../../desktop-runtime/contract/desktopRuntime.ts';
import type { StartupGateResult } from './startupGates.ts';

/** What the settlement of the data folder found, as far as it matters here. */
export interface DataRootFinding {
  route: string;
  reason: string;
  /** The process that still writes into the old folder. */
  pid?: number;
}

/** The process of an earlier version that acts on this computer for the Bots, and outlives its app. */
export interface LegacyDaemon {
  readDiscovery(): Promise<{ pid: number; inflightCount?: number } | null>;
  isDaemonProcess(pid: number): Promise<boolean>;
  terminate(pid: number): void;
  isAlive(pid: number): boolean;
}

export interface RetirementOptions {
  runtime: Pick<DesktopRuntime, 'facts' | 'life'>;
  dataRootSettlement: DataRootFinding | null;
  daemon: LegacyDaemon;
  /** The variable that would make the next start use the old folder. */
  dataRootVariable: string;
  hasPendingActivation(): boolean;
  beforeExit(): Promise<void> | void;
}

export const IDLE_LEGACY_WRITER = 'idle-legacy-writer';

/**
 * Ends an idle process of an earlier version that keeps the app's data in its old folder, and starts the app again to
 * move the data. A link that waits to be opened comes first.
 */
export async function retireIdleLegacyHost(options: RetirementOptions): Promise<StartupGateResult> {
  const { runtime, dataRootSettlement, dataRootVariable, daemon, hasPendingActivation, beforeExit } = options;
  const { route, reason, pid } = dataRootSettlement ?? {};
  if (route !== 'legacy' || reason !== IDLE_LEGACY_WRITER || pid === undefined || hasPendingActivation())
    return 'continue-bootstrap';
  try {
    const found = await daemon.readDiscovery();
    const isIdle = found?.pid === pid && (found.inflightCount ?? 0) === 0;
    if (!isIdle || hasPendingActivation()) return 'continue-bootstrap';
    if (!(await daemon.isDaemonProcess(pid))) return 'continue-bootstrap';
    daemon.terminate(pid);
    if (hasPendingActivation() || daemon.isAlive(pid)) return 'continue-bootstrap';
    runtime.life.startAgain({ args: [...runtime.facts.argv], env: { [dataRootVariable]: undefined } });
  } catch {
    return 'continue-bootstrap';
  }
  await beforeExit();
  return runtime.life.exitNow(0);
}

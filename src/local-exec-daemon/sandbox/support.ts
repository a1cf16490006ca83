import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { findSystemErrno } from '../../foundation/errors/errorCause.ts';
import { errorMessage } from '../../foundation/errors/errorText.ts';
import { lazy } from '../../foundation/lazy.ts';
import { commandEnvironment } from '../exec/commandEnvironment.ts';
import { log } from '../exec/log.ts';
import { helperArguments, toHelperPolicy } from './helperArguments.ts';

/** A busy computer can need more than ten seconds. The daemon stands still meanwhile, and after thirty it is replaced. */
const PREFLIGHT_TIMEOUT_MS = 20_000;

export interface SandboxHelper {
  /** The script, which the app's own Node runs. */
  path: string | undefined;
  checkBinaryAvailable(): boolean;
  isSandboxHelperSupported(): boolean;
  /** Nothing when commands can be confined. */
  unsupportedReason(): string | undefined;
}

export const daemonSandboxHelper = lazy(() =>
  createSandboxHelper(
    import.meta.filename.endsWith('.ts')
      ? join(import.meta.dirname, '../sandbox-helper/main.ts')
      : join(dirname(process.argv[1] ?? ''), 'sandbox-helper.js'),
  ),
);

const TOO_SLOW = 'The sandbox did not start in time';

/**
 * Each check runs on first use, and its answer stands for the life of the process. Running out of time is no answer:
 * the computer may only have been busy.
 */
export function createSandboxHelper(path: string | undefined, platform = process.platform): SandboxHelper {
  const missingReason = lazy(() => whyMissing(path));
  const checkSupport = (): string | undefined => {
    const tell = (news: string) => log.info(`[isSandboxHelperSupported] ${news}`);
    tell('Starting sandbox support check...');
    if (path === undefined || missingReason() !== undefined) {
      const reason = missingReason() || 'Binary check failed';
      tell(`Binary not available, returning false. Reason: ${reason}`);
      return reason;
    }
    if (platform === 'win32') {
      tell('win32: returning false (proxy-only, no filesystem sandbox)');
      return 'Windows sandbox helper only provides network proxy, not filesystem isolation';
    }
    if (platform === 'darwin') {
      tell(`${platform} platform, binary available, sandbox supported!`);
      return undefined;
    }
    const startedAt = performance.now();
    const failure = preflight(path);
    tell(
      failure
        ? `Preflight failed: ${failure}`
        : `Preflight succeeded in ${Math.round(performance.now() - startedAt)}ms, sandbox supported!`,
    );
    return failure;
  };
  let checked: { reason: string | undefined } | undefined;
  const check = () => (checked = { reason: checkSupport() });
  return {
    path,
    unsupportedReason: () => (checked ?? check()).reason,
    checkBinaryAvailable: () => missingReason() === undefined,
    isSandboxHelperSupported: () =>
      (checked && checked.reason !== TOO_SLOW ? checked : check()).reason === undefined,
  };
}

function whyMissing(path: string | undefined): string | undefined {
  const tell = (news: string) => log.info(`[checkBinaryAvailable] ${news}`);
  try {
    tell(`Resolved binary path: ${path}`);
    if (!path) {
      tell('Binary path not set, returning false');
      return 'Sandbox binary path was not configured';
    }
    const exists = existsSync(path);
    tell(exists ? `Binary path exists: ${exists}` : `Binary not found at: ${path}`);
    return exists ? undefined : `Sandbox binary not found at ${path}`;
  } catch (error) {
    tell(`Exception checking binary: ${errorMessage(error)}`);
    return errorMessage(error);
  }
}

/** Confines a command that does nothing, and answers with the reason if that fails. */
function preflight(path: string): string | undefined {
  const policy = toHelperPolicy({ type: 'workspace_readonly' }, '/usr');
  const { status, error, stderr } = spawnSync(
    process.execPath,
    [path, ...helperArguments(policy, ['/bin/sh', '-c', ':'])],
    {
      cwd: policy.cwd,
      env: commandEnvironment(),
      stdio: ['ignore', 'ignore', 'pipe'],
      timeout: PREFLIGHT_TIMEOUT_MS,
      killSignal: 'SIGKILL',
      encoding: 'utf8',
    },
  );
  // By these the other confined commands are found, to be held still: see `holdStill.ts`.
  if (status === 0 && !existsSync('/proc/thread-self/children'))
    return "The system's kernel doesn't tell the children of a process";
  if (status === 0) return undefined;
  if (error) return findSystemErrno(error) === 'ETIMEDOUT' ? TOO_SLOW : error.message;
  if (/namespace|uid map/i.test(stderr))
    return `The system forbids the user namespaces that the sandbox needs (${stderr.trim()})`;
  return stderr.trim() || 'The sandbox could not be started';
}

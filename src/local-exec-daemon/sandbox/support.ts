import { execFile, type ExecFileException } from 'node:child_process';
import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { errorMessage } from '../../foundation/errors/errorText.ts';
import { lazy } from '../../foundation/lazy.ts';
import { commandEnvironment } from '../exec/commandEnvironment.ts';
import { log } from '../exec/log.ts';
import { helperArguments, toHelperPolicy } from './helperArguments.ts';

/** A busy computer can need more than ten seconds. */
const PREFLIGHT_TIMEOUT_MS = 20_000;

export interface SandboxHelper {
  /** The script, which the app's own Node runs. */
  path: string | undefined;
  checkBinaryAvailable(): boolean;
  isSandboxHelperSupported(): Promise<boolean>;
  /** The result of the last check. Undefined when commands can be confined. */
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
  const checkSupport = async (): Promise<string | undefined> => {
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
    const failure = await preflight(path);
    tell(
      failure
        ? `Preflight failed: ${failure}`
        : `Preflight succeeded in ${Math.round(performance.now() - startedAt)}ms, sandbox supported!`,
    );
    return failure;
  };
  let reason: string | undefined = "It hasn't been checked yet";
  let checking: Promise<void> | undefined;
  const check = async () => {
    reason = await checkSupport().catch(errorMessage);
    if (reason === TOO_SLOW) checking = undefined;
  };
  return {
    path,
    unsupportedReason: () => reason,
    checkBinaryAvailable: () => missingReason() === undefined,
    async isSandboxHelperSupported() {
      await (checking ??= check());
      return reason === undefined;
    },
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
async function preflight(path: string): Promise<string | undefined> {
  const policy = toHelperPolicy({ type: 'workspace_readonly' }, '/usr');
  const { error, stderr } = await new Promise<{ error: ExecFileException | null; stderr: string }>(
    (resolve) =>
      execFile(
        process.execPath,
        [path, ...helperArguments(policy, ['/bin/sh', '-c', ':'])],
        { cwd: policy.cwd, env: commandEnvironment(), timeout: PREFLIGHT_TIMEOUT_MS, killSignal: 'SIGKILL' },
        (error, _, stderr) => resolve({ error, stderr }),
      ),
  );
  // `holdStill.ts` finds the other confined commands through these files.
  if (!error && !existsSync('/proc/thread-self/children'))
    return "The system's kernel doesn't list the children of a process";
  if (!error) return undefined;
  // If the error's code is a text, the helper never ran.
  if (typeof error.code === 'string') return error.message;
  if (error.killed) return TOO_SLOW;
  if (/namespace|uid map/i.test(stderr))
    return `The system forbids the user namespaces that the sandbox needs (${stderr.trim()})`;
  return stderr.trim() || 'The sandbox could not be started';
}

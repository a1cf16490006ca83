// The helper starts on demand and exits when idle, so a call may find it serving, absent or on its way out. An absent
// helper is launched; one on its way out is waited for and launched again. A request that the helper may have read is
// sent again only where the caller has allowed it.
import { execFile } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import process from 'node:process';
import { promisify } from 'node:util';
import { findSystemErrno } from '../errors/errorCause.ts';
import { isProcessAlive } from '../system/processAlive.ts';
import { createRetryPolicy } from '../timing/retry.ts';
import { parseJsonOrUndefined } from '../validate/json.ts';
import { isOneOf, isUnknownRecord } from '../validate/records.ts';
import { SidecarError } from './helperErrors.ts';
import { installMacHelper } from './install.ts';
import { type LaunchReport, type LaunchStatistics, launchReportOf } from './launchReport.ts';
import { type HelperSurroundings, locateMacHelper, readSupportFolderName } from './locate.ts';
import { type HelperReply, sendHelperRequest } from './request.ts';

const DEFAULT_BUDGET_MS = 10_000;
const LONGEST_EXIT_WAIT_MS = 2000;
const pauses = createRetryPolicy({
  name: 'mac-helper-start',
  mode: 'until-signal',
  initialDelayMs: 50,
  maxDelayMs: 50,
  keepEventLoopAliveDuringWaits: true,
});

export interface HelperCallOptions {
  installDir?: string;
  /** False: a helper that isn't running isn't started, and the call fails at once. */
  launch?: ((bundlePath: string) => Promise<unknown>) | false;
  signal?: AbortSignal;
  retry?: { budgetMs: number; afterClosed: number };
  observe?(report: LaunchReport): void;
  /** Where to look for the helper and its service record. By default this process's own. */
  surroundings?: HelperSurroundings & { home: string };
}

export type CallMacHelper = (
  method: string,
  parameters: object,
  timeoutMs?: number,
  options?: HelperCallOptions,
) => Promise<HelperReply>;

export const ownSurroundings = () => ({
  env: process.env,
  execPath: process.execPath,
  moduleFolder: import.meta.dirname,
  home: homedir(),
});

/** Uses the system's launcher, so that permissions are the helper's own and not its parent's. */
const openInBackground = (bundlePath: string) =>
  promisify(execFile)('/usr/bin/open', ['-g', '-j', bundlePath], { timeout: DEFAULT_BUDGET_MS });

/**
 * Process ids by the path of their service record. A helper on its way out removes its record before its process ends.
 */
const lastPids = new Map<string, number>();

async function readServiceRecord(path: string): Promise<{ socketPath: string; pid?: number }> {
  const record = parseJsonOrUndefined(await readFile(path, 'utf8'));
  if (!isUnknownRecord(record) || typeof record.rpcSocketPath !== 'string')
    throw new SidecarError('sidecar_invalid_state');
  const { rpcSocketPath: socketPath, pid } = record;
  return typeof pid === 'number' && Number.isSafeInteger(pid) && pid > 0
    ? { socketPath, pid }
    : { socketPath };
}

function classify(error: unknown): 'closed' | 'not_running' | 'final' {
  const code = error instanceof SidecarError ? error.code : findSystemErrno(error);
  if (isOneOf(['sidecar_closed', 'ECONNRESET', 'EPIPE'], code)) return 'closed';
  // A record that can't be read may be half written by a helper that is just starting.
  return isOneOf(['ENOENT', 'ECONNREFUSED', 'sidecar_invalid_state'], code) ? 'not_running' : 'final';
}

async function pause(signal: AbortSignal | undefined): Promise<void> {
  await pauses.schedule(1, signal).elapsed.catch(() => {
    throw new SidecarError('sidecar_aborted');
  });
}

/** Whether a process that was alive has ended. */
async function waitForExit(pid: number, deadline: number, signal: AbortSignal | undefined): Promise<boolean> {
  if (!isProcessAlive(pid)) return false;
  const until = Math.min(deadline, performance.now() + LONGEST_EXIT_WAIT_MS);
  while (isProcessAlive(pid) && performance.now() < until) await pause(signal);
  return !isProcessAlive(pid);
}

async function callUntilAnswered(
  line: string,
  timeoutMs: number,
  options: HelperCallOptions,
  statistics: LaunchStatistics,
) {
  const { signal, retry, launch = openInBackground, surroundings = ownSurroundings() } = options;
  const helper = locateMacHelper(surroundings);
  if (!helper) throw new SidecarError('sidecar_missing');
  const supportFolder = await readSupportFolderName(helper.bundlePath);
  const recordPath = join(surroundings.home, 'Library', 'Application Support', supportFolder, 'service.json');
  const budgetMs = retry?.budgetMs ?? DEFAULT_BUDGET_MS;
  let deadline: number | undefined;
  /** The process that was still alive at the first launch, so that the system didn't start a new one. */
  let olderPid: number | undefined;

  for (;;) {
    let failure: ReturnType<typeof classify>;
    try {
      const { socketPath, pid } = await readServiceRecord(recordPath);
      if (pid !== undefined) lastPids.set(recordPath, pid);
      return await sendHelperRequest(socketPath, line, timeoutMs, signal);
    } catch (error) {
      if (signal?.aborted) throw new SidecarError('sidecar_aborted');
      failure = classify(error);
      deadline ??= performance.now() + budgetMs;
      const mayRetry =
        failure === 'closed' ? statistics.closedRetries < (retry?.afterClosed ?? 0) : launch !== false;
      if (failure === 'final' || !mayRetry || performance.now() >= deadline) throw error;
      if (failure === 'closed') statistics.closedRetries++;
    }

    const pid = lastPids.get(recordPath);
    if (pid !== undefined) {
      const isServing =
        failure === 'closed' && (await readServiceRecord(recordPath).catch(() => {}))?.pid === pid;
      if (!isServing && (await waitForExit(pid, deadline, signal))) statistics.waitedForExit = true;
      if (!isProcessAlive(pid)) lastPids.delete(recordPath);
    }
    if (signal?.aborted) throw new SidecarError('sidecar_aborted');

    const isFirst = statistics.launches === 0;
    if (
      launch &&
      failure === 'not_running' &&
      (isFirst || (olderPid !== undefined && !isProcessAlive(olderPid)))
    ) {
      olderPid = isFirst && pid !== undefined && isProcessAlive(pid) ? pid : undefined;
      await launch(await installMacHelper(helper, options.installDir));
      statistics.launches++;
      statistics.firstLaunchAt ??= performance.now();
      deadline = statistics.firstLaunchAt + budgetMs;
    }
    await pause(signal);
  }
}

export const callMacHelper: CallMacHelper = async (method, parameters, timeoutMs = 0, options = {}) => {
  const envelope = { id: 1, method, requestID: randomUUID() };
  const own = Object.entries(parameters).filter(([name]) => !Object.hasOwn(envelope, name));
  const line = `${JSON.stringify({ ...Object.fromEntries(own), ...envelope })}\n`;
  const statistics = { startedAt: performance.now(), launches: 0, closedRetries: 0, waitedForExit: false };
  let failure: { error: unknown } | undefined;
  try {
    return await callUntilAnswered(line, timeoutMs, options, statistics);
  } catch (error) {
    failure = { error };
    throw error;
  } finally {
    const report = launchReportOf(statistics, failure);
    if (report) options.observe?.(report);
  }
};

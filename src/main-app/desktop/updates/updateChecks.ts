import type { UpdateCheckResult } from '../../../contracts/host/updateStatus.ts';
import { elapsedMs } from '../../../foundation/clock.ts';
import { errorClassText, errorMessage } from '../../../foundation/errors/errorText.ts';
import { classifyUpdateCheckFailure, type OfferedUpdate } from './download/updateFeed.ts';
import type { UpdateCheckReport, UpdateCheckTrigger } from './records/updateReports.ts';
import { isNewerVersion } from './versions.ts';
import { downloadAndStage } from './download/downloadAndStage.ts';
import type { FeedAnswer } from './restart/feedConfirmation.ts';
import type { StagingFolder } from './download/stagingFolderPerRun.ts';
import type { BuildInstaller, UpdateContext } from './updateContext.ts';
import { updateFailureOf } from './updateFailure.ts';

export interface UpdateChecks {
  readonly count: number;
  readonly latestAnswer: FeedAnswer | null;
  /** Joins the check under way, or runs one to its end. The state tells what came of it. */
  check(trigger: UpdateCheckTrigger): Promise<void>;
  /** The state is left to the caller. */
  abort(): void;
  /** Counts and reports a check that never runs. */
  report(report: Omit<UpdateCheckReport, 'action' | 'seq' | 'track' | 'currentVersion'>): void;
}

export function createUpdateChecks(
  context: UpdateContext,
  deps: {
    installer: BuildInstaller | null;
    folder: StagingFolder;
    getFlagsAgeMs?(): number | undefined;
    /** Asks the package manager anew. Null where another way brings the updates. */
    refreshPackageManagerCandidate: ((signal: AbortSignal) => Promise<string | null>) | null;
  },
): UpdateChecks {
  const { installer, folder, refreshPackageManagerCandidate } = deps;
  const { feed, clock, reports, currentVersion, applicationsFolder, isOnline } = context.options;
  let count = 0;
  let running: { abort: AbortController; settled: Promise<void> } | null = null;
  /** An aborted check may still be closing the file into which the next one writes. */
  let lastSettled = Promise.resolve();
  let latestAnswer: FeedAnswer | null = null;

  const emitCheckReport = (report: Omit<UpdateCheckReport, 'currentVersion'>) => {
    const { staged } = context;
    reports.reportCheck({
      ...report,
      currentVersion,
      flagsAgeMs: deps.getFlagsAgeMs?.(),
      ...(staged && {
        stagedVersion: staged.version,
        stagedAgeMs: Math.max(0, clock.now() - staged.stagedAtMs),
      }),
    });
  };

  const askFeed = async (signal: AbortSignal): Promise<OfferedUpdate | null> => {
    const note = (
      answer: { kind: 'answered'; offeredVersion: string | null } | { kind: 'failed'; errorClass: string },
    ) => (latestAnswer = { ...answer, atMs: clock.now() });
    try {
      const offered = await feed.fetchUpdate(context.effectiveTrack(), signal);
      signal.throwIfAborted();
      note({ kind: 'answered', offeredVersion: offered?.version ?? null });
      return offered;
    } catch (error) {
      if (!signal.aborted) note({ kind: 'failed', errorClass: errorClassText(error) });
      throw error;
    }
  };

  /** A build that the feed offers no longer was taken back: its maker knows of a fault. */
  const holdBackWithdrawnBuilds = async (offered: string | null) => {
    const { staged } = context;
    if (
      installer &&
      staged &&
      !installer.isRestarting() &&
      (offered === null || isNewerVersion(staged.version, offered))
    ) {
      context.note({ type: 'withdrawn' });
      await installer.withdraw(staged.version);
    }
    await installer?.kept?.holdBack(offered);
  };

  /** Answers the result that ends the check, or null when the check has led to another build. */
  const follow = async (
    offered: OfferedUpdate | null,
    { signal, number, isFree }: { signal: AbortSignal; number: number; isFree: Promise<void> },
  ): Promise<UpdateCheckResult | null> => {
    await holdBackWithdrawnBuilds(offered?.version ?? null);
    signal.throwIfAborted();
    if (refreshPackageManagerCandidate) {
      const candidate = await refreshPackageManagerCandidate(signal);
      signal.throwIfAborted();
      const version = [candidate, offered?.version ?? null].find(
        (one) => one !== null && isNewerVersion(one, currentVersion),
      );
      return version ? { result: 'available-from-package-manager', version } : { result: 'up-to-date' };
    }
    const isWanted =
      offered !== null &&
      isNewerVersion(offered.version, currentVersion) &&
      offered.version !== context.staged?.version;
    if (!isWanted) return { result: 'up-to-date' };

    const { version } = offered;
    if (applicationsFolder && !applicationsFolder.isInside()) {
      context.note({ type: 'move-required', version, canMove: true });
      return null;
    }
    const track = context.effectiveTrack();
    if (await installer?.kept?.stage(version, signal)) return null;
    signal.throwIfAborted();
    context.note({ type: 'found', version });
    await isFree;
    signal.throwIfAborted();
    await downloadAndStage(context, installer, folder, { offered, track, signal, number });
    return null;
  };

  const run = async (trigger: UpdateCheckTrigger, signal: AbortSignal, isFree: Promise<void>) => {
    const number = ++count;
    const startedAt = clock.monotonicNow();
    const facts = { seq: number, trigger, track: context.effectiveTrack() };
    let targetVersion: string | undefined;
    const reportEnd = (action: 'result' | 'superseded', more: { result?: string; error?: unknown } = {}) =>
      emitCheckReport({
        ...facts,
        action,
        result: more.result,
        targetVersion,
        durationMs: elapsedMs(startedAt, clock.monotonicNow()),
        ...(more.error !== undefined && {
          error: classifyUpdateCheckFailure(more.error, isOnline()),
          errorClass: errorClassText(more.error),
        }),
      });
    emitCheckReport({ ...facts, action: 'started' });
    context.note({ type: 'check-began' });
    try {
      const offered = await askFeed(signal);
      targetVersion = offered?.version;
      const lastCheck = await follow(offered, { signal, number, isFree });
      if (signal.aborted) return reportEnd('superseded');
      if (lastCheck) context.note({ type: 'check-ended', lastCheck });
      reportEnd('result', { result: lastCheck?.result ?? 'available' });
    } catch (error) {
      if (signal.aborted) return reportEnd('superseded');
      const failure = updateFailureOf(error);
      context.note({
        type: 'check-ended',
        lastCheck: { result: 'error', failure, message: errorMessage(error) },
      });
      reportEnd('result', { result: 'error', error });
    }
  };

  return {
    get count() {
      return count;
    },
    get latestAnswer() {
      return latestAnswer;
    },
    check(trigger) {
      const { type } = context.state();
      // A staging that the system's own updater has taken over ends by itself.
      if (context.isDisposed || type === 'disabled' || (type === 'staging' && !running))
        return Promise.resolve();
      if (running) return running.settled;
      const own = { abort: new AbortController(), settled: Promise.resolve() };
      running = own;
      own.settled = run(trigger, own.abort.signal, lastSettled).finally(() => {
        if (running === own) running = null;
      });
      lastSettled = own.settled;
      return own.settled;
    },
    abort() {
      running?.abort.abort();
      running = null;
    },
    report: (report) =>
      emitCheckReport({ ...report, action: 'result', seq: ++count, track: context.effectiveTrack() }),
  };
}

import type {
  CloudAgentInfo,
  CloudAgentUpdate,
  RunStatus,
} from '../../../contracts/coordinator/cloudAgents.ts';
import type { OutlineRow } from '../../../contracts/coordinator/methods/transcripts.ts';
import { parseCodebasePullUrl } from '../../../foundation/model/links/pullRequestLinks.ts';
import type { CellView } from '../../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import { createResource, type Resource } from '../../../foundation/resources/resource.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { viewOf } from '../../../foundation/resources/viewOf.ts';
import type { ActivitySource } from '../../../foundation/timing/activity.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import type { PollingRun } from '../../../foundation/timing/pollingRun.ts';
import { captureError } from '../../platform/errorReports.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import type { CloudAgentInfoCache } from './infoCache.ts';
import { createPrefetches } from './prefetches.ts';
import { createRunPolls, type PollKind, pollKindOf } from './runPolls.ts';
import { foldPush, noPushes, type PushState, settleHold, withHeldStatus } from './runPushes.ts';

type WatcherKind = 'info' | 'name' | 'conversation';

interface Run {
  bcId: string;
  info: Resource<CloudAgentInfo>;
  conversation: Resource<OutlineRow[]>;
  watchers: Record<WatcherKind, number>;
  pushes: PushState;
  poll: { kind: PollKind; handle: PollingRun } | null;
  /** A read has answered since the account last changed. */
  isConfirmed: boolean;
  /** Until the first read has been reported. */
  firstRead: { startedAtMs: number; seeded: boolean } | null;
  hasReportedFirstRead: boolean;
  isConversationOversized: boolean;
  views: {
    info: CellView<ReadState<CloudAgentInfo>>;
    name: CellView<string | undefined>;
    conversation: CellView<ReadState<OutlineRow[]>>;
  };
}

export interface CloudAgentRunsDeps extends Pick<ModuleDeps, 'source' | 'clock' | 'reports'> {
  infoCache: CloudAgentInfoCache;
  activity: ActivitySource;
  /** A read has found the run changed, whether or not there was news of it. */
  onRunChanged(bcId: string): void;
  /** Reads how these pull requests stand, before their links are shown. */
  warmPrStatus(canonicalUrls: readonly string[]): void;
}

/** Several views of one run appear at the same time. */
const FRESH_MS = 3000;
const MOST_PREFETCHED = 10;
/** Larger conversations are read only when somebody opens them. */
const MOST_PREFETCHED_CHARACTERS = 200_000;
/** News or a read tells that a run has stopped. If neither has by this time, the user may try again. */
const STOP_SHOWS_MS = 15_000;

const STOPPABLE: readonly RunStatus[] = ['creating', 'running'];
export const canBeStopped = ({ status }: Pick<CloudAgentInfo, 'status'>): boolean =>
  STOPPABLE.includes(status);

const textLength = (rows: readonly OutlineRow[]) => rows.reduce((sum, { text }) => sum + text.length, 0);

/** What the page knows of each coding run: read while somebody looks, and kept up by the host's news. */
export function createCloudAgentRuns(deps: CloudAgentRunsDeps) {
  const { source, clock, reports, infoCache, onRunChanged, warmPrStatus } = deps;
  const polls = createRunPolls(clock, deps.activity);
  const runs = new Map<string, Run>();
  const stopping = new Map<string, Promise<void>>();
  const warmedPrUrls = new Set<string>();
  /** Conversations that were read ahead, oldest first. */
  const prefetched = new Set<string>();
  let areUpdatesLive = false;
  let isDisposed = false;

  const isWatched = ({ watchers }: Run) => watchers.info + watchers.name + watchers.conversation > 0;
  const pollKindFor = (run: Run) =>
    pollKindOf({
      ...run,
      read: run.info.snapshots.get(),
      isHeld: run.pushes.hold !== null,
      areUpdatesLive,
    });

  function stopPoll(run: Run): void {
    run.poll?.handle.dispose();
    run.poll = null;
  }

  /** Keeps, changes or ends the run's polling, depending on how the run stands. */
  function follow(run: Run): void {
    const kind = isDisposed ? null : pollKindFor(run);
    if ((run.poll?.kind ?? null) === kind) return;
    stopPoll(run);
    if (kind) run.poll = { kind, handle: polls[kind].start(() => reread(run)) };
  }

  const reread = (run: Run) =>
    run.info.refresh().catch((error: unknown) => captureError(error, { area: 'cloud-agent-read' }));

  const rereadConversation = ({ conversation }: Run) =>
    conversation.refresh().catch((error: unknown) => captureError(error, { area: 'cloud-agent-read' }));

  function reportFirstRead(run: Run, outcome: 'ready' | 'failed' | 'closed_before_settle'): void {
    if (!run.firstRead || run.hasReportedFirstRead) return;
    run.hasReportedFirstRead = true;
    const { startedAtMs, seeded } = run.firstRead;
    const durationMs = Math.round(clock.monotonicNow() - startedAtMs);
    reports.reportClientFailure({ kind: 'cloud_agent_info_read', outcome, durationMs, seeded });
  }

  function noteRead(info: CloudAgentInfo): void {
    infoCache.note(info);
    const pullRequest = parseCodebasePullUrl(info.prUrl);
    if (pullRequest) warm([pullRequest.canonicalStellunUrl]);
  }
  function warm(urls: readonly string[]): void {
    const fresh = urls.filter((url) => !warmedPrUrls.has(url));
    for (const url of fresh) warmedPrUrls.add(url);
    if (fresh.length > 0) warmPrStatus(fresh);
  }

  function createRun(bcId: string): Run {
    const info = createResource<CloudAgentInfo>({
      name: 'cloud-agent-info',
      freshMs: FRESH_MS,
      unavailableCodes: [failureCodes.unavailable],
      quietRevalidation: { isSameValue: structuralEquals },
      clock,
      async read(signal) {
        run.firstRead ??= { startedAtMs: clock.monotonicNow(), seeded: infoCache.find(bcId) !== undefined };
        run.pushes = { ...run.pushes, rereadOnAttach: false };
        const asked = { bcId, includeFiles: false, includeArtifacts: true };
        const answer = await source.getCloudAgentInfo(asked, { signal, demand: 'background' });
        if (signal.aborted) return answer;
        const shown = answer && withHeldStatus(run.pushes, answer);
        run.pushes = settleHold(run.pushes, answer);
        run.isConfirmed = true;
        return shown;
      },
    });
    const conversation = createResource<OutlineRow[]>({
      name: 'cloud-agent-conversation',
      freshMs: FRESH_MS,
      unavailableCodes: [failureCodes.unavailable],
      quietRevalidation: { isSameValue: structuralEquals },
      clock,
      read: (signal) => source.getCloudAgentConversation({ bcId }, { signal, demand: 'background' }),
    });
    const watched = <T>(cell: CellView<T>, kind: WatcherKind): CellView<T> => ({
      get: cell.get,
      subscribe(fn) {
        const stopListening = cell.subscribe(fn);
        const leave = attach(run, kind);
        return () => {
          stopListening();
          leave();
        };
      },
    });
    const run: Run = {
      bcId,
      info,
      conversation,
      watchers: { info: 0, name: 0, conversation: 0 },
      pushes: noPushes,
      poll: null,
      isConfirmed: false,
      firstRead: null,
      hasReportedFirstRead: false,
      isConversationOversized: false,
      views: {
        info: watched(info.snapshots, 'info'),
        name: watched(
          viewOf(info.snapshots, (state) => shownValue(state)?.name || undefined),
          'name',
        ),
        conversation: watched(conversation.snapshots, 'conversation'),
      },
    };
    let heardAtMs: number | undefined;
    info.onSettle((state) => {
      if (run.isConfirmed || state.status === 'failed')
        reportFirstRead(run, state.status === 'failed' ? 'failed' : 'ready');
      if (state.status === 'ready' && run.isConfirmed) {
        noteRead(state.value);
        const { updatedAtMs } = state.value;
        if (heardAtMs !== undefined && heardAtMs !== updatedAtMs) {
          onRunChanged(bcId);
          if (run.watchers.conversation > 0) void rereadConversation(run);
        }
        heardAtMs = updatedAtMs;
      }
      follow(run);
    });
    return run;
  }

  function runOf(bcId: string): Run {
    const run = runs.get(bcId) ?? createRun(bcId);
    runs.set(bcId, run);
    return run;
  }

  /** Reads the run now, unless it is known to be as it is shown. */
  function catchUp(run: Run): void {
    const { hold, rereadOnAttach } = run.pushes;
    if (rereadOnAttach) run.info.expire();
    if (rereadOnAttach || hold || !run.isConfirmed || pollKindFor(run) !== null)
      run.info.load().catch((error: unknown) => captureError(error, { area: 'cloud-agent-read' }));
    follow(run);
  }

  /** The run may have changed without any news. */
  function noteMissedNews(run: Run): void {
    run.pushes = { ...run.pushes, rereadOnAttach: true };
    if (!isWatched(run)) return;
    void reread(run);
    follow(run);
  }

  function attach(run: Run, kind: WatcherKind): () => void {
    run.watchers[kind]++;
    if (kind === 'conversation') {
      prefetched.delete(run.bcId);
      void run.conversation.load();
    }
    const seed = run.info.snapshots.get().status === 'loading' && infoCache.find(run.bcId);
    if (seed && !run.isConfirmed) {
      run.info.ingest(seed);
      run.info.expire();
    }
    catchUp(run);
    let isAttached = true;
    return () => {
      if (!isAttached) return;
      isAttached = false;
      run.watchers[kind]--;
      if (isWatched(run)) return;
      stopPoll(run);
      if (!run.isConfirmed) reportFirstRead(run, 'closed_before_settle');
    };
  }

  const prefetches = createPrefetches(async (bcId) => {
    const run = runOf(bcId);
    await run.conversation.load();
    const { status } = run.conversation.snapshots.get();
    // Not noted as prefetched, so that the next request reads it.
    if (status === 'failed' || status === 'unavailable') return;
    const rows = shownValue(run.conversation.snapshots.get()) ?? [];
    run.isConversationOversized = textLength(rows) > MOST_PREFETCHED_CHARACTERS;
    warm(pullRequestLinksIn(rows.map(({ text }) => text)));
    if (run.watchers.conversation > 0) return;
    prefetched.add(bcId);
    for (const oldest of prefetched) {
      if (prefetched.size <= MOST_PREFETCHED) break;
      prefetched.delete(oldest);
      runs.get(oldest)?.conversation.reset();
    }
  });

  /** Resolves once the run is seen to have stopped, so that nobody is offered a second stop meanwhile. */
  async function stopNow(bcId: string): Promise<void> {
    await source.stopCloudAgent({ bcId });
    const run = runOf(bcId);
    const { promise, resolve } = Promise.withResolvers<void>();
    const check = () => {
      const info = shownValue(run.info.snapshots.get());
      if (!info || !canBeStopped(info)) resolve();
    };
    const timer = createDelayPolicy({ name: 'cloud-agent-stop', delayMs: STOP_SHOWS_MS, clock }).arm(resolve);
    const stopListening = run.info.snapshots.subscribe(check);
    await reread(run);
    check();
    await promise;
    timer.dispose();
    stopListening();
  }

  return {
    watchInfo: (bcId: string) => runOf(bcId).views.info,
    refreshInfo: (bcId: string) => void reread(runOf(bcId)),
    /** The run's own name, read once. */
    watchName: (bcId: string) => runOf(bcId).views.name,
    subscribeInfos(bcIds: readonly string[], fn: () => void): () => void {
      const stops = bcIds.map((bcId) => runOf(bcId).views.info.subscribe(fn));
      return () => stops.forEach((stop) => stop());
    },
    watchConversation: (bcId: string) => runOf(bcId).views.conversation,
    rereadConversation: (bcId: string) => rereadConversation(runOf(bcId)),
    /** Reads again only if the last read has failed. */
    retryConversation: (bcId: string) => runOf(bcId).conversation.heal(),
    /** `prUrls`: pull requests that are named beside what leads to the conversation. */
    async prefetchConversation(bcId: string, signal: AbortSignal, prUrls: readonly string[]): Promise<void> {
      if (isDisposed || bcId === '' || runs.get(bcId)?.isConversationOversized) return;
      warm(prUrls);
      if (prefetched.delete(bcId)) prefetched.add(bcId);
      else await prefetches.request(bcId, signal);
    },
    ingestUpdate(news: CloudAgentUpdate): void {
      const run = runs.get(news.bcId);
      if (!run) return;
      const shown = shownValue(run.info.snapshots.get());
      const { state, isNews } = foldPush(run.pushes, news, shown);
      run.pushes = state;
      if (!isNews) return;
      if (!isWatched(run)) {
        run.pushes = { ...state, rereadOnAttach: true };
        return;
      }
      if (shown && state.hold && shown.status !== state.hold.status)
        run.info.ingest({ ...shown, status: state.hold.status });
      void reread(run);
    },
    setUpdatesLive(isLive: boolean): void {
      if (isLive === areUpdatesLive) return;
      areUpdatesLive = isLive;
      for (const run of runs.values()) noteMissedNews(run);
    },
    /** One call, however often it is asked for at the same time. */
    stop(bcId: string): Promise<void> {
      const underWay = stopping.get(bcId);
      if (underWay) return underWay;
      const stop = stopNow(bcId).finally(() => stopping.delete(bcId));
      stopping.set(bcId, stop);
      return stop;
    },
    /** Absent for a run that this page has never met. */
    knownRunId: (bcId: string): string | undefined => runs.get(bcId)?.bcId,
    connect(): void {
      for (const run of runs.values()) if (isWatched(run)) catchUp(run);
    },
    noteReconnect(): void {
      for (const run of runs.values()) {
        noteMissedNews(run);
        if (run.watchers.conversation > 0) void rereadConversation(run);
      }
    },
    reset(): void {
      areUpdatesLive = false;
      prefetches.reset();
      prefetched.clear();
      warmedPrUrls.clear();
      stopping.clear();
      for (const run of runs.values()) {
        stopPoll(run);
        Object.assign(run, {
          pushes: noPushes,
          isConfirmed: false,
          firstRead: null,
          hasReportedFirstRead: false,
          isConversationOversized: false,
        } satisfies Partial<Run>);
        run.info.reset();
        run.conversation.reset();
        if (!isWatched(run)) runs.delete(run.bcId);
      }
    },
    dispose(): void {
      isDisposed = true;
      prefetches.dispose();
      for (const run of runs.values()) {
        stopPoll(run);
        run.info.dispose();
        run.conversation.dispose();
      }
    },
  };
}

/** Canonical addresses of the pull requests that texts link to. */
export const pullRequestLinksIn = (texts: readonly string[]): string[] => [
  ...new Set(
    texts.flatMap((text) =>
      (text.match(/https:\/\/[^\s)\]>"']+\/pull\/\d+/g) ?? []).flatMap(
        (url) => parseCodebasePullUrl(url)?.canonicalStellunUrl ?? [],
      ),
    ),
  ),
];

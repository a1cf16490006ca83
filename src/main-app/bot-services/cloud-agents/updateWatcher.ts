import { Code } from '@connectrpc/connect';
import type { CloudAgentUpdate } from '../../../contracts/coordinator/cloudAgents.ts';
import { type Clock, realClock } from '../../../foundation/clock.ts';
import { createIdleWatchdogPolicy } from '../../../foundation/timing/idleWatchdog.ts';
import { keepOpen, type KeptLine, type OpenTurn } from '../../../foundation/timing/keepOpen.ts';
import { createRetryPolicy } from '../../../foundation/timing/retry.ts';
import {
  type KestruneUpdateEvent,
  KestruneUpdateKind as Kind,
  type StreamKestruneUpdatesResponse,
} from '../../../proto/duzaziru/v1/cloud_agents_pb.js';
import { isConnectError } from '../../accounts/backend/connectErrors.ts';
import type { KestruneClient } from './kestruneClient.ts';
import { runStatusOf, runStatusOfWorkflow } from './runVocabulary.ts';

export interface UpdateSink {
  update(news: CloudAgentUpdate): void;
  /** Also called again when nothing has changed. */
  live(isLive: boolean): void;
}

export interface UpdateWatcher {
  /** Does nothing once it runs. */
  start(): void;
  /** Other runs belong to the new team. */
  noteTeamChanged(): void;
  dispose(): void;
}

const SILENCE_MS = 45_000;
/** How many runs the backend tells of when it can't say what was missed. */
const SNAPSHOT_RUNS = 100;

const listKinds: readonly number[] = [
  Kind.MEMBERSHIP_CHANGED,
  Kind.VISIBILITY_CHANGED,
  Kind.SUBSCRIPTIONS_CHANGED,
  Kind.TRACKED_TASKS_CHANGED,
  Kind.PROJECT_MEMBERS_CHANGED,
  // A kind that the schema has no name for.
  10,
];

/** News of what surrounds a run, which says nothing of the run's own status. */
const isAboutSurroundings = ({ kind }: Pick<KestruneUpdateEvent, 'kind'>): boolean =>
  listKinds.includes(kind);

function newsIn({ response }: StreamKestruneUpdatesResponse): CloudAgentUpdate[] {
  switch (response.case) {
    case 'snapshot':
      return (response.value.list?.composers ?? []).map(({ bcId, status, updatedAtMs }) => ({
        bcId,
        status: runStatusOf(status),
        updatedAtMs: Number(updatedAtMs),
      }));
    case 'event': {
      const { event } = response.value;
      if (!event) return [];
      const { bcId, workflowStatus, updatedAtMs } = event;
      // An unknown status makes the pages read the run again.
      const status = isAboutSurroundings(event) ? 'unknown' : runStatusOfWorkflow(workflowStatus);
      return [{ bcId, status, updatedAtMs: Number(updatedAtMs) }];
    }
    default:
      return [];
  }
}

/** Follows the news of all runs of the account's team, and goes on where a broken stream has ended. */
export function createUpdateWatcher({
  getClient,
  getTeamId,
  sink,
  clock = realClock,
  random,
}: {
  getClient(): Pick<KestruneClient, 'streamKestruneUpdates'>;
  getTeamId(): Promise<number | undefined>;
  sink: UpdateSink;
  clock?: Clock;
  random?: () => number;
}): UpdateWatcher {
  const backoff = createRetryPolicy({
    name: 'cloud-agent-updates',
    mode: 'until-signal',
    initialDelayMs: 1000,
    maxDelayMs: 30_000,
    jitter: 'equal',
    clock,
    ...(random && { random }),
  });
  const silence = createIdleWatchdogPolicy({
    name: 'cloud-agent-updates-silence',
    idleMs: SILENCE_MS,
    clock,
  });
  let line: KeptLine | null = null;
  let isLive = false;
  let isDisposed = false;

  const noteEnded = () => {
    if (isLive) sink.live(false);
    isLive = false;
  };

  function open(): KeptLine {
    let resumeCursor: string | undefined;
    let patience = 1;
    const serve = async ({ signal, noteAnswered, end }: OpenTurn) => {
      let heartbeats = 0;
      const watchdog = silence.arm(() => {
        // By the second heartbeat, it is known how often they come.
        patience = isLive && heartbeats < 2 ? patience + 1 : 1;
        end();
      }, patience);
      try {
        const request = { resumeCursor, teamId: await getTeamId(), snapshotN: SNAPSHOT_RUNS };
        for await (const frame of getClient().streamKestruneUpdates(request, { signal })) {
          if (signal.aborted) return;
          watchdog.kick();
          if (frame.response.case === 'heartbeat') heartbeats++;
          noteAnswered();
          resumeCursor = frame.response.value?.resumeCursor || resumeCursor;
          newsIn(frame).forEach(sink.update);
          if (!isLive || frame.response.case === 'heartbeat') sink.live(true);
          isLive = true;
        }
      } catch (error) {
        // The backend no longer knows the cursor. Without one, it tells of everything anew.
        if (isConnectError(error, Code.InvalidArgument, Code.OutOfRange, Code.FailedPrecondition))
          resumeCursor = undefined;
      } finally {
        watchdog.dispose();
        // A line that was closed has already noted its end, and another may be live by now.
        if (line === own) noteEnded();
      }
    };
    const own = keepOpen(backoff, serve);
    return own;
  }

  const close = () => {
    line?.dispose();
    line = null;
    noteEnded();
  };

  return {
    start() {
      if (!isDisposed) line ??= open();
    },
    noteTeamChanged() {
      if (!line) return;
      close();
      line = open();
    },
    dispose() {
      isDisposed = true;
      close();
    },
  };
}

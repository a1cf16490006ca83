import { Code, ConnectError } from '@connectrpc/connect';
import {
  type BoxMigration,
  type BoxMigrationPhase,
  hasMigrationEnded,
} from '../../contracts/host/boxState.ts';
import type { Clock } from '../../foundation/clock.ts';
import { errorClassOf } from '../../foundation/errors/errorText.ts';
import { MINUTE_MS } from '../../foundation/timing/durations.ts';
import { createIdleWatchdogPolicy } from '../../foundation/timing/idleWatchdog.ts';
import { keepOpen, type KeptLine } from '../../foundation/timing/keepOpen.ts';
import { createPollingPolicy } from '../../foundation/timing/polling.ts';
import { createRetryPolicy } from '../../foundation/timing/retry.ts';
import { TambBoxMigrationPhase as Phase } from '../../proto/duzaziru/v1/box_pb.js';
import type { Telemetry } from '../telemetry/telemetry.ts';
import type { BoxClient } from './connection/backendConnector.ts';
import { sendRecord, type WatchPhase, watchPhaseRecord } from './telemetry/boxRecords.ts';

/** Follows the rebuild of the user's box to its end, across broken streams. */
export interface BoxMigrationWatch {
  latest(): BoxMigration | null;
  /** Follows a rebuild that this app asked for. Null when the backend gave no id. */
  follow(operationId: string | null): void;
  /**
   * Asks once whether a rebuild is running that began elsewhere: by schedule, on another device, or before this start.
   */
  look(): void;
  /** Looks now and then, until the returned function is called. */
  lookOut(isWorthwhile: () => boolean): () => void;
  /** For the next account. */
  reset(): void;
}

const PHASES: Partial<Record<Phase, BoxMigrationPhase>> = {
  [Phase.BACKING_UP]: 'backing-up',
  [Phase.CREATING]: 'creating',
  [Phase.MOVING]: 'moving',
  [Phase.CLEANING_UP]: 'cleaning-up',
  [Phase.WIPING]: 'wiping',
  [Phase.DONE]: 'done',
  [Phase.FAILED]: 'failed',
};

/** After this long without news, the pages are told of a failure, or they would hold sends back for good. */
const GIVE_UP_MS = 30 * MINUTE_MS;
/** A step may take minutes, but a silence this long may also mean a dead line, which never ends by itself. */
const SILENCE_MS = 5 * MINUTE_MS;
const LOOK_OUT_MS = 15_000;

export function followBoxMigration(deps: {
  client(): Pick<BoxClient, 'watchTambBoxMigration'>;
  onEvent(event: BoxMigration): void;
  telemetry: Telemetry;
  clock: Clock;
}): BoxMigrationWatch {
  const { clock, telemetry } = deps;
  const backoff = createRetryPolicy({
    name: 'box-migration-watch',
    mode: 'until-signal',
    initialDelayMs: 500,
    maxDelayMs: 10_000,
    clock,
  });
  const silence = createIdleWatchdogPolicy({ name: 'box-migration-silence', idleMs: SILENCE_MS, clock });
  const lookingOut = createPollingPolicy({
    name: 'box-migration-look-out',
    intervalMs: LOOK_OUT_MS,
    leading: false,
    clock,
  });
  let latest: BoxMigration | null = null;
  let running: KeptLine | null = null;
  const tell = (event: BoxMigration) => deps.onEvent((latest = event));

  function watch(askedId: string | null): KeptLine {
    let followedId = askedId;
    let fromOffsetKey = '';
    let newsAtMs = clock.monotonicNow();
    let consecutiveFailures = 0;
    const note = (phase: WatchPhase['phase'], errorClass?: string) =>
      sendRecord(
        telemetry,
        watchPhaseRecord({ phase, consecutiveFailures, ...(errorClass && { errorClass }) }),
      );
    return keepOpen(backoff, async ({ signal, noteAnswered }) => {
      let failure: string | undefined;
      const silent = new AbortController();
      const watchdog = silence.arm(() => silent.abort());
      try {
        const request = { fromOffsetKey, includeFinished: followedId !== null };
        const options = { signal: AbortSignal.any([signal, silent.signal]) };
        for await (const event of deps.client().watchTambBoxMigration(request, options)) {
          if (signal.aborted) return 'over';
          watchdog.kick();
          const { detail, operationId } = event;
          const phase = PHASES[event.phase];
          fromOffsetKey = event.offsetKey;
          // What came before the rebuild that was asked for is history.
          const isEarlier = askedId !== null && operationId !== askedId && latest?.operationId !== askedId;
          if (!phase || (isEarlier && followedId === askedId)) continue;
          followedId = operationId;
          newsAtMs = clock.monotonicNow();
          noteAnswered();
          if (consecutiveFailures > 0) note('recovered');
          consecutiveFailures = 0;
          tell({ phase, detail, operationId });
          if (hasMigrationEnded(phase)) return 'over';
        }
      } catch (error) {
        // A broken stream is treated like one that ended early.
        failure = error instanceof ConnectError ? Code[error.code] : errorClassOf(error);
      } finally {
        watchdog.dispose();
      }
      if (followedId === null || signal.aborted) return 'over';
      consecutiveFailures++;
      note('dropped', failure);
      if (clock.monotonicNow() - newsAtMs < GIVE_UP_MS) return;
      note('watch_exhausted', failure);
      tell({ phase: 'failed', detail: '', operationId: followedId });
      return 'over';
    });
  }

  const follow = (operationId: string | null) => {
    running?.dispose();
    const own = (running = watch(operationId));
    void own.ended.then(() => {
      if (running === own) running = null;
    });
  };

  const look = () => {
    if (!running) follow(null);
  };

  return {
    latest: () => latest,
    follow,
    look,
    lookOut(isWorthwhile) {
      const ended = new AbortController();
      lookingOut.start(async () => isWorthwhile() && look(), ended.signal);
      return () => ended.abort();
    },
    reset() {
      running?.dispose();
      running = null;
      latest = null;
    },
  };
}

import { randomUUID } from 'node:crypto';
import {
  TELEMETRY_DROP_UNIT_BY_REASON,
  TELEMETRY_DROPPED_EVENT,
  TELEMETRY_SHIP_TIMEOUT_EVENT,
} from '../../../contracts/host/telemetry/events/telemetry.ts';
import { attemptSync } from '../../../foundation/attemptSync.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { errorLogTag } from '../../../foundation/errors/errorText.ts';
import { brandedOrInvalidId, brandLiteralEnum } from '../../../foundation/log/telemetryValues.ts';
import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { createDeadlinePolicy, DeadlineExceededError } from '../../../foundation/timing/deadline.ts';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import type { PollingRun } from '../../../foundation/timing/pollingRun.ts';
import { reportPolicyStop } from '../../../foundation/timing/stopReport.ts';
import type { AdmittedFields, Level } from '../telemetry.ts';
import {
  acknowledgeDrops,
  countDropped,
  type DropSeries,
  newDropSeries,
  pendingDrops,
} from './dropCounters.ts';
import { type LogEntry, LONGEST_ENTRY_AGE_MS, MOST_ENTRIES } from './logEntry.ts';
import { createShipSchedule, SHIP_EVERY_MS, type ShipResult } from './shipSchedule.ts';

/** What the service says of a batch: how many entries it took, and how many it gave up. */
export interface ShipReceipt {
  logsProcessed: number;
  logsDropped: number;
}

/** All that a later start needs to go on. */
export interface ShipperState {
  series: DropSeries;
  entries: readonly LogEntry[];
}

type EntryEnd = 'delivered' | 'dropped';

export interface StructuredLogShipper {
  /** `onSettled` hears once whether the entry has arrived. */
  enqueue(
    level: Level,
    event: string,
    fields: AdmittedFields,
    timestampMs?: number,
    onSettled?: (end: EntryEnd) => void,
  ): void;
  /** Sends all that waits. False when some of it has to go on waiting. */
  flushNow(): Promise<boolean>;
  /** Counts entries that were given up before they reached this shipper. */
  recordDropped(reason: 'overflow_evicted' | 'account_rotated', count: number): void;
  /** Includes the batch that is on its way, since it may not arrive. */
  state(): ShipperState;
  /** Gives up what waits and what is on its way. */
  abandon(): void;
}

export interface StructuredLogShipperOptions {
  /** Prefix of its timers' names. */
  name: string;
  /** Added to every entry, unless the entry has a field of that name itself. */
  tags: AdmittedFields;
  submit(entries: readonly LogEntry[], signal: AbortSignal): Promise<ShipReceipt | undefined>;
  /** Whether to tell the service, in extra entries, what was lost and when it was slow. */
  tellsOfLosses?: boolean;
  resumed?: ShipperState | undefined;
  /** Called after each flush. Some entries may still be waiting. */
  onFlushed?(): void;
  /** Hears of each look whether a batch is due, which there are only while something waits. */
  ticks?: { onTick?(): void; onSettled?(): void };
  clock: Clock;
}

const SUBMIT_MS = 10_000;
const BATCH = 200;

/**
 * Sends entries to the service in batches. An entry waits in the buffer, then leaves with a batch, and returns to the
 * front of the buffer if the batch doesn't arrive. The buffer is limited: entries that no longer fit, or have grown too
 * old, are counted, and the counts are sent until the service has confirmed them. A timer runs only while something has
 * yet to arrive.
 */
export function createStructuredLogShipper(options: StructuredLogShipperOptions): StructuredLogShipper {
  const { name, tags, submit, tellsOfLosses = false, resumed, onFlushed, ticks, clock } = options;
  const deadline = createDeadlinePolicy({ name: `${name}-submit`, timeoutMs: SUBMIT_MS, clock });
  const polling = createPollingPolicy({
    name: `${name}-flush`,
    intervalMs: SHIP_EVERY_MS,
    leading: false,
    report(stop) {
      print('stopped', stop.errorClass);
      // The next entry starts a new run.
      run = null;
      reportPolicyStop(stop);
    },
    clock,
  });
  const schedule = createShipSchedule({ clock });
  const flushes = createTaskQueue();
  const end = new AbortController();
  const series = resumed?.series ?? newDropSeries();
  let waiting = resumed?.entries.slice(-MOST_ENTRIES) ?? [];
  let onItsWay: readonly LogEntry[] = [];
  let run: PollingRun | null = null;
  let isDraining = false;
  let isSlow = false;
  let isFailing = false;

  /** An entry about this would meet the same failure. */
  const print = (what: string, errorClass: string) => console.error(`[tamb] ${name} ${what}: ${errorClass}`);

  const settlers = new Map<string, (end: EntryEnd) => void>();
  const settle = (entries: readonly LogEntry[], end: EntryEnd) => {
    for (const { id } of entries) {
      settlers.get(id)?.(end);
      settlers.delete(id);
    }
  };
  const entryOf = (level: Level, event: string, fields: AdmittedFields, timestampMs = clock.now()) => ({
    id: randomUUID(),
    level,
    event,
    fields: { ...tags, ...fields },
    timestampMs,
  });
  const dropOverflow = () => {
    const excess = waiting.length - MOST_ENTRIES;
    if (excess <= 0) return;
    const evicted = waiting.slice(0, excess);
    waiting = waiting.slice(excess);
    countDropped(series, 'overflow_evicted', excess);
    settle(evicted, 'dropped');
  };
  const dropExpired = () => {
    const isFresh = ({ timestampMs }: LogEntry) => clock.now() - timestampMs <= LONGEST_ENTRY_AGE_MS;
    const expired = waiting.filter((entry) => !isFresh(entry));
    countDropped(series, 'replay_expired', expired.length);
    waiting = waiting.filter(isFresh);
    settle(expired, 'dropped');
  };
  const add = (entry: LogEntry) => {
    if (end.signal.aborted) return settle([entry], 'dropped');
    waiting.push(entry);
    dropOverflow();
    if (entry.level === 'error') schedule.shipNext();
    run ??= polling.start(tick, end.signal);
    if (waiting.length < BATCH || isDraining || !schedule.isDue({ isUrgent: true })) return;
    isDraining = true;
    void flush().finally(() => (isDraining = false));
  };

  const ship = async (
    entries: readonly LogEntry[],
  ): Promise<ShipResult & { receipt?: ShipReceipt | undefined }> => {
    try {
      const receipt = await deadline.run((signal) => submit(entries, signal), end.signal);
      isSlow = false;
      isFailing = false;
      const isWhole = receipt && receipt.logsProcessed + receipt.logsDropped === entries.length;
      return { delivered: true, receipt: isWhole ? receipt : undefined };
    } catch (error) {
      if (!isFailing && !end.signal.aborted) print('submit failed', errorLogTag(error));
      isFailing = true;
      const isNews = error instanceof DeadlineExceededError && !isSlow;
      isSlow ||= isNews;
      if (isNews && tellsOfLosses)
        add(
          entryOf('warn', TELEMETRY_SHIP_TIMEOUT_EVENT, { entries: entries.length, timeout_ms: SUBMIT_MS }),
        );
      return { delivered: false, error };
    }
  };
  const tellOfDrops = async () => {
    const drops = tellsOfLosses ? pendingDrops(series) : [];
    if (drops.length === 0) return true;
    const entries = drops.map(({ reason, through }) =>
      entryOf('warn', TELEMETRY_DROPPED_EVENT, {
        reason: brandLiteralEnum(reason),
        unit: brandLiteralEnum(TELEMETRY_DROP_UNIT_BY_REASON[reason]),
        count: through,
        counter_id: brandedOrInvalidId(series.counterId),
      }),
    );
    const result = await ship(entries);
    schedule.record(result);
    if (result.receipt?.logsDropped === 0) acknowledgeDrops(series, drops);
    return result.delivered;
  };
  const shipBatch = async () => {
    onItsWay = waiting.slice(0, BATCH);
    waiting = waiting.slice(BATCH);
    const result = await ship(onItsWay);
    if (end.signal.aborted) return false;
    schedule.record(result);
    if (result.delivered) {
      countDropped(series, 'backend_dropped', result.receipt?.logsDropped ?? 0);
      settle(onItsWay, 'delivered');
    } else {
      waiting = [...onItsWay, ...waiting];
      countDropped(series, 'ship_failed', 1);
      dropOverflow();
    }
    onItsWay = [];
    return result.delivered;
  };
  const flush = () =>
    flushes.run(async () => {
      dropExpired();
      let isDelivered = true;
      while (isDelivered && waiting.length > 0) isDelivered = await shipBatch();
      if (end.signal.aborted) return false;
      if (isDelivered) isDelivered = await tellOfDrops();
      onFlushed?.();
      return isDelivered;
    });
  const tick = async () => {
    attemptSync(() => ticks?.onTick?.());
    if (schedule.isDue() && (await flush()) && waiting.length === 0) {
      run?.dispose();
      run = null;
    }
    if (end.signal.aborted) return;
    const heard = attemptSync(() => ticks?.onSettled?.());
    if (!heard.ok) print('tick listener failed', errorLogTag(heard.error));
  };
  if (waiting.length > 0 || (tellsOfLosses && pendingDrops(series).length > 0)) {
    run = polling.start(tick, end.signal);
    // Resumed entries have waited long enough.
    run.poke();
  }

  return {
    enqueue(level, event, fields, timestampMs, onSettled) {
      const entry = entryOf(level, event, fields, timestampMs);
      if (onSettled) settlers.set(entry.id, onSettled);
      add(entry);
    },
    flushNow: flush,
    recordDropped: (reason, count) => countDropped(series, reason, count),
    // Losses that are never reported needn't be kept.
    state: () => ({
      series: tellsOfLosses ? series : newDropSeries(),
      entries: [...onItsWay, ...waiting],
    }),
    abandon() {
      end.abort();
      const left = [...onItsWay, ...waiting];
      waiting = [];
      onItsWay = [];
      settle(left, 'dropped');
    },
  };
}

import type { Clock } from '../../../foundation/clock.ts';
import type { LogSink } from '../../../foundation/log/consoleLogSink.ts';
import { MINUTE_MS } from '../../../foundation/timing/durations.ts';

export interface RosterRead {
  from: 'backend' | 'cache';
  /** Null when the read failed. */
  status: 'disabled' | 'ready' | null;
  tookMs: number;
}

export type LogServerRosterReads = (read: RosterRead) => void;

/** The roster is read many times a minute, so a line stands for all reads since the last one. */
export function createRosterReadLog({ sink, clock }: { sink: LogSink; clock: Clock }): LogServerRosterReads {
  let loggedAt = Number.NEGATIVE_INFINITY;
  const reads: RosterRead[] = [];
  return (read) => {
    reads.push(read);
    if (clock.monotonicNow() - loggedAt < MINUTE_MS) return;
    loggedAt = clock.monotonicNow();
    sink.log(null, {
      timestamp: clock.now(),
      level: 'debug',
      message: 'tamb.server_roster_read',
      metadata: {
        status: read.status ?? 'failed',
        reads: reads.length,
        from_cache: reads.filter(({ from }) => from === 'cache').length,
        failed: reads.filter(({ status }) => status === null).length,
        slowest_ms: Math.round(Math.max(...reads.map(({ tookMs }) => tookMs))),
      },
    });
    reads.length = 0;
  };
}

import type { Clock, Handle } from '../../../../foundation/clock.ts';
import { type CellView, createCell } from '../../../../foundation/resources/cell.ts';
import { createStaleGuard } from '../../../../foundation/tasks/staleGuard.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import type { VoiceCallRecord } from '../../../../foundation/voice-call/callRecord.ts';
import { captureError } from '../../../platform/errorReports.ts';
import type { CoordinatorSource } from '../../transport/source.ts';

/** What was said on the calls that somebody looks at. */
export interface CallRecords {
  snapshots: CellView<ReadonlyMap<string, RecordRead>>;
  /** Never fails: the views show that the record couldn't be read. */
  readVoiceCallRecord(agentId: string, callId: string): Promise<VoiceCallRecord | null>;
  reset(): void;
}

export type RecordRead =
  { status: 'loading' | 'missing' | 'failed' } | { status: 'read'; record: VoiceCallRecord };

export const callRecordKeyOf = (agentId: string, callId: string): string => `${agentId}/${callId}`;

const REREAD_AFTER_MS = 5_000;
/** The Bot may still be busy with what it was asked for. */
const MOST_REREADS = 24;

export function createCallRecords({
  source,
  clock,
}: {
  source: Pick<CoordinatorSource, 'getVoiceCall'>;
  clock: Clock;
}): CallRecords {
  const snapshots = createCell<ReadonlyMap<string, RecordRead>>(new Map(), { name: 'voice-call-records' });
  const reread = createDelayPolicy({ name: 'voice-call-record-reread', delayMs: REREAD_AFTER_MS, clock });
  const account = createStaleGuard();
  const underway = new Map<string, Promise<VoiceCallRecord | null>>();
  const timers = new Map<string, Handle>();
  const attempts = new Map<string, number>();

  const show = (key: string, read: RecordRead) =>
    snapshots.update((before) => new Map(before).set(key, read));

  const follow = (agentId: string, callId: string) => {
    const key = callRecordKeyOf(agentId, callId);
    const attempt = (attempts.get(key) ?? 0) + 1;
    attempts.set(key, attempt);
    if (attempt > MOST_REREADS) return;
    const again = () => {
      timers.delete(key);
      void read(agentId, callId);
    };
    timers.set(key, reread.arm(again));
  };

  const read = (agentId: string, callId: string): Promise<VoiceCallRecord | null> => {
    const key = callRecordKeyOf(agentId, callId);
    const known = snapshots.get().get(key);
    const record = known?.status === 'read' ? known.record : null;
    if (record && (record.settledAtMs !== undefined || timers.has(key))) return Promise.resolve(record);
    const running = underway.get(key);
    if (running) return running;
    const isStale = account.watch();
    if (!record) show(key, { status: 'loading' });
    const fetching = source
      .getVoiceCall({ id: agentId, callId })
      .then(
        (found) => {
          if (isStale()) return null;
          show(key, found ? { status: 'read', record: found } : { status: 'missing' });
          if (found && found.settledAtMs === undefined) follow(agentId, callId);
          return found;
        },
        (error: unknown) => {
          captureError(error, { area: 'voice-call-record', level: 'warning' });
          if (!isStale() && !record) show(key, { status: 'failed' });
          return null;
        },
      )
      .finally(() => {
        if (!isStale()) underway.delete(key);
      });
    underway.set(key, fetching);
    return fetching;
  };

  return {
    snapshots,
    readVoiceCallRecord: read,
    reset() {
      account.invalidate();
      for (const timer of timers.values()) timer.dispose();
      for (const held of [timers, attempts, underway]) held.clear();
      snapshots.set(new Map());
    },
  };
}

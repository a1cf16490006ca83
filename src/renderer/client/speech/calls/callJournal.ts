import type { Clock } from '../../../../foundation/clock.ts';
import { ClientError } from '../../../../foundation/resources/clientFailure.ts';
import { DAY_MS } from '../../../../foundation/timing/durations.ts';
import { createRetryPolicy } from '../../../../foundation/timing/retry.ts';
import { VoiceCallAddress } from '../../../../foundation/voice-call/callAddress.ts';
import { type VoiceCallRecord, voiceCallRecord } from '../../../../foundation/voice-call/callRecord.ts';
import { captureError, reportOutcome } from '../../../platform/errorReports.ts';
import { sliceDescriptor } from '../../persistence/sliceKeys.ts';
import type { SliceRegistry } from '../../persistence/sliceRegistry.ts';
import { createSerialQueue } from '../../serialQueue.ts';
import { failureCodes } from '../../transport/failureCodes.ts';
import { isUnanswered } from '../../transport/failures.ts';
import type { CoordinatorSource } from '../../transport/source.ts';

/** `kept`: the record is delivered later. */
export type RecordOutcome = { kind: 'landed' | 'kept' } | { kind: 'refused'; error: unknown };

/** The record of a call that goes on in this window. */
export interface JournalLine {
  /** Takes the place of what was written before. */
  put(record: VoiceCallRecord): void;
  end(record: VoiceCallRecord): Promise<RecordOutcome>;
  /** The account leaves: the record waits for it to come back. */
  leave(record: VoiceCallRecord): void;
}

export interface CallJournal {
  open(accountSlot: string, callId: string): JournalLine;
  /** Delivers what waits, and ends the calls whose window has gone. */
  sweep(): Promise<void>;
  /** All that was put is stored. */
  settled(): Promise<void>;
}

const KEPT_FOR_MS = 30 * DAY_MS;

/** False if the box couldn't be reached, for whatever reason: that says nothing of the record. */
const isForGood = (error: unknown): boolean =>
  error instanceof ClientError &&
  error.failure.retry === null &&
  error.failure.transportKind === undefined &&
  error.failure.code !== failureCodes.accountChanged &&
  !isUnanswered(error);

const lastSignOf = ({ startedAtMs, turns, toolCalls }: VoiceCallRecord): number =>
  Math.max(startedAtMs, ...[...turns, ...toolCalls].map(({ atMs }) => atMs));

/**
 * Keeps the records of calls until their account has them. A call is written down from the moment at which it goes
 * live, in an entry of its own, so its record outlives the page, and a change of accounts. The window that has the call
 * holds a lock on it; an entry without one is left over, and whoever finds it ends it. Recording a call and waking its
 * Bot can both be repeated without harm.
 */
export function createCallJournal(deps: {
  registry: SliceRegistry;
  source: Pick<CoordinatorSource, 'recordVoiceCall' | 'setVoiceCallPresence'>;
  clock: Clock;
  session: { accountSlot: { get(): string | null }; accountScope(): AbortSignal };
  locks?: LockManager;
}): CallJournal {
  const { registry, source, clock, session, locks = navigator.locks } = deps;
  const handle = registry.register('voice-calls');
  const { schemaVersion } = sliceDescriptor('voice-calls');
  const writes = createSerialQueue('voice-call-journal');
  const retries = createRetryPolicy({
    name: 'voice-call-record',
    mode: 'until-signal',
    initialDelayMs: 2_000,
    maxDelayMs: 60_000,
    jitter: 'equal',
    clock,
  });
  let setbacks = 0;
  let isRetryDue = false;

  const lockNameOf = (slot: string, callId: string) => `voice-call/${slot}/${callId}`;
  const put = (slot: string, record: VoiceCallRecord) =>
    writes.post(() => handle.writeSub(slot, record.callId, record));
  const remove = (slot: string, callId: string) => writes.post(() => handle.removeSub(slot, callId));

  const bring = async (slot: string, record: VoiceCallRecord): Promise<RecordOutcome> => {
    const { agentId, sessionId, callId } = record;
    const options = { expectedAccountSlot: slot };
    const closingLine = VoiceCallAddress.CLOSING_LINE;
    let hasLanded = false;
    try {
      await source.recordVoiceCall({ agentId, record }, options);
      hasLanded = true;
      await source.setVoiceCallPresence({ agentId, sessionId, callId, isLive: false, closingLine }, options);
    } catch (error) {
      if (!isForGood(error)) {
        retryLater();
        return { kind: 'kept' };
      }
      if (!hasLanded) {
        remove(slot, callId);
        return { kind: 'refused', error };
      }
      // The call stands in the chat, though its Bot won't hear of its end.
      captureError(error, { area: 'voice-call-journal', level: 'warning' });
    }
    setbacks = 0;
    remove(slot, callId);
    return { kind: 'landed' };
  };

  /** One sweep delivers all that waits. */
  const retryLater = () => {
    if (isRetryDue) return;
    isRetryDue = true;
    const settle = () => (isRetryDue = false);
    retries.schedule(++setbacks, session.accountScope()).elapsed.then(() => {
      settle();
      reportOutcome('voice-call-journal', sweep());
    }, settle);
  };

  const takeUp = async (slot: string, callId: string): Promise<void> => {
    const read = await handle.readSub(slot, callId);
    if (read.kind === 'absent') return;
    if (read.kind === 'corrupt') return remove(slot, callId);
    if (read.envelope.schemaVersion !== schemaVersion) return;
    const checked = voiceCallRecord.check(read.envelope.value, []);
    read.receipt.classify(checked.ok ? 'ok' : 'corrupt');
    if (!checked.ok) return remove(slot, callId);
    const record = checked.value;
    if (clock.now() - record.startedAtMs > KEPT_FOR_MS) return remove(slot, callId);
    const ended: VoiceCallRecord =
      record.endedAtMs === undefined
        ? { ...record, endedAtMs: lastSignOf(record), ending: 'disconnected' }
        : record;
    const outcome = await bring(slot, ended);
    if (outcome.kind === 'refused') captureError(outcome.error, { area: 'voice-call-journal' });
    await writes.settled();
  };

  const sweep = async (): Promise<void> => {
    const slot = session.accountSlot.get();
    const scope = session.accountScope();
    if (slot === null) return;
    await writes.settled();
    for (const callId of await handle.listSubKeys(slot)) {
      if (scope.aborted) return;
      await locks.request(lockNameOf(slot, callId), { ifAvailable: true }, (lock) =>
        lock ? takeUp(slot, callId) : undefined,
      );
    }
  };

  return {
    sweep,
    settled: writes.settled,
    open(slot, callId) {
      const over = Promise.withResolvers<void>();
      const isHeld = locks.request(lockNameOf(slot, callId), () => over.promise);
      reportOutcome('voice-call-journal', isHeld);
      return {
        put: (record) => put(slot, record),
        async end(record) {
          put(slot, record);
          const outcome = await bring(slot, record);
          await writes.settled();
          over.resolve();
          return outcome;
        },
        leave(record) {
          put(slot, record);
          reportOutcome('voice-call-journal', writes.settled().then(over.resolve));
        },
      };
    },
  };
}

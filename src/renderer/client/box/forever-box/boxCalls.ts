import {
  type ForeverBoxStatus,
  parseForeverBoxStatus,
} from '../../../../contracts/coordinator/foreverBox.ts';
import type { Clock } from '../../../../foundation/clock.ts';
import type { Demand } from '../../../../foundation/edge/portSession.ts';
import { ClientError } from '../../../../foundation/resources/clientFailure.ts';
import { createDeadlinePolicy, DeadlineExceededError } from '../../../../foundation/timing/deadline.ts';
import { createRetryPolicy, RetryExhaustedError } from '../../../../foundation/timing/retry.ts';
import { captureError } from '../../../platform/errorReports.ts';
import { malformedReplyFailure } from '../../transport/failures.ts';
import type { CoordinatorSource } from '../../transport/source.ts';
import { transportFailureKindOf } from '../../transport/transportFailureKind.ts';
import { boxAccessOf } from '../boxAccess.ts';
import type { ForeverBoxRecord, PersonWake } from './boxRecord.ts';
import type { BoxRecords } from './boxRecords.ts';

const READ_DEADLINE_MS = 15_000;
const ENSURE_DEADLINE_MS = 60_000;

const isParked = (error: unknown) =>
  error instanceof ClientError && boxAccessOf(error.failure).kind === 'asleep';

function mayPass(error: unknown): boolean {
  if (!(error instanceof ClientError)) return error instanceof DeadlineExceededError;
  const kind = transportFailureKindOf(error.failure);
  return kind === 'unreachable' || kind === 'server-error';
}

function report(error: unknown): void {
  if (isParked(error) || error instanceof DeadlineExceededError) return;
  captureError(error, { area: 'forever-box', level: 'warning' });
}

function statusOf(reply: unknown): ForeverBoxStatus | null {
  const status = parseForeverBoxStatus(reply);
  if (!status && reply != null) throw malformedReplyFailure('The status of the computer is malformed.');
  return status;
}

export interface BoxCallDeps {
  source: Pick<CoordinatorSource, 'getForeverBoxStatus' | 'ensureForeverBox'>;
  records: BoxRecords;
  clock: Clock;
}

/** Neither call rejects: how it went is in the record. An answer that comes after its deadline still counts. */
export function createBoxCalls({ source, records, clock }: BoxCallDeps) {
  const readDeadline = createDeadlinePolicy({ name: 'forever-box-read', timeoutMs: READ_DEADLINE_MS, clock });
  const ensureDeadline = createDeadlinePolicy({
    name: 'forever-box-ensure',
    timeoutMs: ENSURE_DEADLINE_MS,
    clock,
  });
  const personRetry = createRetryPolicy({
    name: 'forever-box-person-ensure',
    maxAttempts: 4,
    initialDelayMs: 1_000,
    maxDelayMs: 8_000,
    shouldRetry: mayPass,
    clock,
  });

  function read(record: ForeverBoxRecord, demand: Demand): Promise<void> {
    const isPerson = demand === 'person';
    const older = record.pendingRead;
    if (older && (older.isPerson || !isPerson)) return older.done;
    const isStale = records.watchAccount();
    const seq = records.nextSeq();
    if (older) record.appliedFactSeq = Math.max(record.appliedFactSeq, older.seq + 1);
    if (!record.status && record.settledReadState === 'error') record.settledReadState = null;
    const settle = (state: 'known' | 'error') => !isStale() && records.applyReadState(record, state, seq);

    const answered = source
      .getForeverBoxStatus({ id: record.boxId }, { demand })
      .then(statusOf)
      .then(
        (status) => (status ? !isStale() && records.applyStatus(status, seq) : settle('known')),
        (error: unknown) => {
          if (!isStale()) report(error);
          return settle(isParked(error) ? 'known' : 'error');
        },
      );
    const done = readDeadline
      .run(() => answered)
      .catch(() => settle('error'))
      .then(() => {
        if (record.pendingRead?.seq === seq) record.pendingRead = null;
      });
    record.pendingRead = { done, seq, isPerson };
    records.publish(record);
    return done;
  }

  function ensure(record: ForeverBoxRecord, demand: Demand): Promise<void> {
    const isPerson = demand === 'person';
    const older = record.pendingEnsure;
    if (older && (older.isPerson || !isPerson)) return older.done;
    const isStale = records.watchAccount();
    const startSeq = records.nextSeq();
    const wake: PersonWake = { startSeq, outcome: 'pending', isRunningSinceStart: false };
    if (isPerson) record.personWake = wake;

    let seq = startSeq;
    const attempt = async () => {
      if (isStale()) return;
      const own = (seq = records.nextSeq());
      await ensureDeadline.run(async () => {
        const status = statusOf(await source.ensureForeverBox({ id: record.boxId }, { demand }));
        if (status && !isStale()) records.applyStatus(status, own);
      });
    };
    const end = (failure: { error: unknown } | null) => {
      if (isStale()) return;
      if (record.pendingEnsure?.seq === startSeq) record.pendingEnsure = null;
      wake.outcome = failure && !wake.isRunningSinceStart ? 'failed' : 'woke';
      if (!failure) return records.publish(record);
      const { error } = failure;
      report(error instanceof RetryExhaustedError ? error.cause : error);
      records.applyReadState(record, !isPerson && isParked(error) ? 'known' : 'error', seq);
    };
    const done = (isPerson ? personRetry.runWithRetry(attempt) : attempt()).then(
      () => end(null),
      (error: unknown) => end({ error }),
    );
    record.pendingEnsure = { done, seq: startSeq, isPerson };
    records.publish(record);
    return done;
  }

  return { read, ensure };
}

import { expect, test } from 'vitest';
import { promptRecordOf } from './sendArgs.ts';
import { parseSendRecord } from './sendRecord.ts';
import {
  newSend,
  restoredState,
  type SendEvent,
  type SendState,
  stateAfter,
  storedStateOf,
} from './sendState.ts';

const times = (count: number, kind: 'unanswered' | 'undecidable' | 'upload-failed') =>
  Array.from({ length: count }, () => ({ kind }));
const attempted: SendEvent = { kind: 'attempted', atMs: 2 };
const posted: SendEvent = { kind: 'posted' };
const heldBack: SendEvent = { kind: 'held-back' };
const wayOpened: SendEvent = { kind: 'way-opened' };
const accepted: SendEvent = { kind: 'accepted' };
const refused: SendEvent = { kind: 'refused', atMs: 3, failureCode: 'no' };
const resent: SendEvent = { kind: 'resent', atMs: 4, mayHaveArrived: true };
const cameBack: SendEvent = { kind: 'came-back', mayHaveArrived: false };
const missed: SendEvent = { kind: 'missed', isResendWithheld: true };

test.each<[string, SendEvent[], now: object, onNextPage: string]>([
  ['that was posted, and may have arrived', [posted, heldBack], { mayHaveArrived: true }, 'waiting'],
  [
    'whose attempt found no way, and can’t have arrived',
    [posted, cameBack],
    { mayHaveArrived: false },
    'under-way',
  ],
  ['that waits and is tried again', [heldBack, attempted], { kind: 'under-way' }, 'waiting'],
  ['with four lost attempts', times(4, 'unanswered'), { kind: 'under-way' }, 'under-way'],
  ['with five lost attempts', times(5, 'unanswered'), { kind: 'undelivered' }, 'undelivered'],
  [
    'that was given up, and is tried again',
    [...times(5, 'unanswered'), heldBack, attempted],
    { kind: 'undelivered' },
    'undelivered',
  ],
  ['that the box can’t tell of', times(5, 'undecidable'), { kind: 'parked' }, 'undelivered'],
  [
    'that is asked about again once the way opens',
    [...times(5, 'undecidable'), wayOpened],
    { kind: 'undelivered' },
    'undelivered',
  ],
  ['whose files don’t go up', times(9, 'upload-failed'), { kind: 'under-way' }, 'under-way'],
  [
    'that the user sends again, with one attempt',
    [refused, resent, ...times(1, 'unanswered')],
    { kind: 'undelivered' },
    'undelivered',
  ],
  ['that failed, and goes nowhere by itself', [refused, attempted, posted, heldBack], { atMs: 3 }, 'failed'],
  ['that the box has lost', [accepted, missed], { isResendWithheld: true }, 'missing'],
  ['that turns up after all', [accepted, missed, accepted], { kind: 'accepted' }, 'accepted'],
])('the state of a send %s', (_, events, now, onNextPage) => {
  const state = events.reduce<SendState>(stateAfter, newSend(1));
  expect(state).toMatchObject(now);

  const record = promptRecordOf({ agentId: 'bot', prompt: 'Hello' }, { nonce: 'n', createdAtMs: 1 });
  const queuedAtMs = events.includes(heldBack) ? 2 : undefined;
  expect(restoredState({ ...record, queuedAtMs, ...storedStateOf(state) }).kind).toBe(onNextPage);
});

/** As an earlier version stored it in people's data folders. */
const storedBefore = {
  nonce: 'n',
  priorNonces: [],
  input: { agentId: 'bot', prompt: 'Hello', attachmentPaths: [], attachmentNames: [] },
  attachments: [],
  draftRecovery: { prompt: 'Hello', attachments: [] },
  createdAtMs: 1,
};

test.each([
  [{ phase: 'queued' }, 'under-way'],
  [{ phase: 'queued', queuedAtMs: 2, isUnsent: true }, 'waiting'],
  [{ phase: 'queued', queuedAtMs: 2, awaitingHostDecision: true }, 'undelivered'],
  [{ phase: 'queued', failedAtMs: 2, failureCode: 'no' }, 'failed'],
  [{ phase: 'accepted-awaiting-echo' }, 'accepted'],
  [{ phase: 'accepted-awaiting-echo', awaitingHostDecision: true }, 'missing'],
])('a prompt that an earlier version has stored with %o is %s', (stored, kind) => {
  expect(restoredState(parseSendRecord({ ...storedBefore, ...stored })!).kind).toBe(kind);
});

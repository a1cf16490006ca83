import { expect, test } from 'vitest';
import { promptRecordOf } from './sendArgs.ts';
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
const missed: SendEvent = { kind: 'missed', isResendWithheld: true };

const standing = (state: SendState) => (state.kind === 'outgoing' ? state.standing : state.kind);

test.each<[string, SendEvent[], now: object, onNextPage: string]>([
  ['that was posted may have arrived from then on', [posted, heldBack], { mayHaveArrived: true }, 'waiting'],
  ['that waits and is tried again', [heldBack, attempted], { standing: 'under-way' }, 'waiting'],
  ['with four lost attempts', times(4, 'unanswered'), { standing: 'under-way' }, 'under-way'],
  ['with five', times(5, 'unanswered'), { standing: 'undelivered' }, 'undelivered'],
  [
    'that was given up stays so through its later attempts',
    [...times(5, 'unanswered'), heldBack, attempted],
    { standing: 'undelivered' },
    'undelivered',
  ],
  ['that the box can’t tell of', times(5, 'undecidable'), { standing: 'parked' }, 'undelivered'],
  [
    'that is asked about again once the way opens',
    [...times(5, 'undecidable'), wayOpened],
    { standing: 'undelivered' },
    'undelivered',
  ],
  ['whose files don’t go up', times(9, 'upload-failed'), { standing: 'under-way' }, 'under-way'],
  [
    'that the user sends again has one attempt',
    [refused, resent, ...times(1, 'unanswered')],
    { standing: 'undelivered' },
    'undelivered',
  ],
  ['that failed goes nowhere by itself', [refused, attempted, posted, heldBack], { atMs: 3 }, 'failed'],
  ['that the box has lost', [accepted, missed], { isResendWithheld: true }, 'missing'],
  ['that turns up after all', [accepted, missed, accepted], { kind: 'accepted' }, 'accepted'],
])('a send %s', (_, events, now, onNextPage) => {
  const state = events.reduce<SendState>(stateAfter, newSend(1));
  expect(state).toMatchObject(now);

  const record = promptRecordOf({ agentId: 'bot', prompt: 'Hello' }, { nonce: 'n', createdAtMs: 1 });
  const queuedAtMs = events.includes(heldBack) ? 2 : undefined;
  expect(standing(restoredState({ ...record, queuedAtMs, ...storedStateOf(state) }))).toBe(onNextPage);
});

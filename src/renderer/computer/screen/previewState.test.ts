import { expect, test } from 'vitest';
import { type PreviewInput, previewStateOf, type ScreenPreviewState } from './previewState.ts';
import { nextSleepStage } from './sleepStage.ts';

const view = { phase: 'running', pullPercent: 40, isStatusUnavailable: false, isStatusKnown: true } as const;
const connecting: PreviewInput = {
  hostPhase: 'settled',
  view,
  vncUrl: 'http://box.test/vnc.html',
  sleepStage: null,
  isCrashed: false,
  isPainted: false,
  isStreamWaitOver: false,
};
const unread = { ...view, isStatusUnavailable: true };

test.each<[string, Partial<PreviewInput>, ScreenPreviewState]>([
  [
    'this device never sleeps',
    { view: { ...view, phase: 'local' }, sleepStage: 'wake-failed' },
    { kind: 'on-device' },
  ],
  [
    'a failed wake',
    { sleepStage: 'wake-failed', hostPhase: 'asleep' },
    { kind: 'unreachable', retry: 'wake' },
  ],
  ['away, with an old address', { hostPhase: 'away' }, { kind: 'asleep' }],
  [
    'a download',
    { vncUrl: null, view: { ...view, phase: 'pulling' } },
    { kind: 'starting', progressPercent: 40 },
  ],
  ['no screen', { vncUrl: null }, { kind: 'asleep' }],
  ['a crash after a picture', { isCrashed: true, isPainted: true }, { kind: 'unreachable', retry: 'stream' }],
  ['waiting for a picture', { view: unread }, { kind: 'live' }],
  [
    'no picture, no status',
    { view: unread, isStreamWaitOver: true },
    { kind: 'unreachable', retry: 'status' },
  ],
  ['no picture', { isStreamWaitOver: true }, { kind: 'starting', progressPercent: null }],
])('preview: %s', (_, change, state) => expect(previewStateOf({ ...connecting, ...change })).toEqual(state));

test.each([
  ['requested', 'asleep', false, 'requested'],
  ['requested', 'asleep', true, 'failed'],
  ['requested', 'waking', true, 'resuming'],
  ['resuming', 'asleep', false, 'idle'],
  ['failed', 'asleep', false, 'failed'],
  ['failed', 'waking', true, 'following'],
] as const)('a wake that is %s, host %s, failed %s, becomes %s', (stage, hostPhase, isWakeFailed, next) =>
  expect(nextSleepStage(stage, { hostPhase, isWakeFailed })).toBe(next),
);

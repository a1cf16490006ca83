import { expect, onTestFinished, test, vi } from 'vitest';
import { PREPARER_CHANNEL } from '../../../contracts/bridges/imagePreparer.ts';
import type { HiddenPageHands } from '../../../desktop-runtime/double/hiddenPages.ts';
import { createRuntimeDouble } from '../../../desktop-runtime/double/runtimeDouble.ts';
import { createImagePreparer, type LivePreparers, parsePreparerReply } from './imagePreparer.ts';

const malformed = { kind: 'failed', errorClass: 'MalformedReply' };

test.each([
  [
    { kind: 'prepared', dataUrl: 'data:,a', more: 1 },
    { kind: 'prepared', dataUrl: 'data:,a' },
  ],
  [{ kind: 'undecodable' }, { kind: 'undecodable' }],
  [
    { kind: 'failed', errorClass: 'RangeError' },
    { kind: 'failed', errorClass: 'RangeError' },
  ],
  [{ kind: 'prepared', dataUrl: 1 }, malformed],
  [{ kind: 'failed' }, malformed],
  [null, malformed],
])('the page’s reply %j is read as %j', (received, reply) => {
  expect(parsePreparerReply(received)).toEqual(reply);
});

test.each([
  [
    'dies over the picture',
    ({ bridge, crash }: HiddenPageHands) => bridge.onTold(PREPARER_CHANNEL, crash),
    'RenderProcessGone',
  ],
  ['dies before it gets the picture', ({ crash }: HiddenPageHands) => crash(), 'RenderProcessGone'],
  [
    'can’t start its script',
    () => {
      throw new RangeError();
    },
    'RangeError',
  ],
  ['never answers', () => {}, 'DeadlineExceededError'],
])('preparing a picture fails when the page %s', async (_, playHiddenPage, errorClass) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { runtime } = createRuntimeDouble({ world: { playHiddenPage } });
  const live: LivePreparers = new Set();
  const preparer = createImagePreparer(runtime, live);
  expect(live.size).toBe(1);
  const reply = preparer.prepare({ kind: 'generated', bytes: new Uint8Array(1) });
  await vi.advanceTimersByTimeAsync(120_000);
  expect(await reply).toEqual({ kind: 'failed', errorClass });
  preparer.close();
  expect(live.size).toBe(0);
});

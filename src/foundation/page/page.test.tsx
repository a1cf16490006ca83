import { afterEach, expect, test, vi } from 'vitest';
import { createManualClock, type ManualClock } from '../timing/testing/manualClock.ts';
import { createDocumentActivitySource } from './documentActivity.ts';
import { createFramePolicy } from './frame.ts';
import { createInputRest } from './inputRest.ts';
import { createStepPolicy } from './step.ts';

/** What the window manager does to a window. */
function attention(state: 'focused' | 'blurred' | 'hidden') {
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(state === 'hidden');
  vi.spyOn(document, 'hasFocus').mockReturnValue(state === 'focused');
  window.dispatchEvent(new Event(state === 'focused' ? 'focus' : 'blur'));
  document.dispatchEvent(new Event('visibilitychange'));
}

/** Paints every 10 ms of the clock. */
function paintWith(clock: ManualClock) {
  const requests = new Map<number, () => void>();
  let lastId = 0;
  vi.stubGlobal('requestAnimationFrame', (paint: (timestampMs: number) => void) => {
    const frame = clock.schedule(10, () => paint(clock.monotonicNow()));
    requests.set(++lastId, () => frame.dispose());
    return lastId;
  });
  vi.stubGlobal('cancelAnimationFrame', (id: number) => requests.get(id)?.());
}

afterEach(() => void vi.unstubAllGlobals());

test('an animation rests while its window lacks the focus, and goes on where it was', async () => {
  attention('hidden');
  const clock = createManualClock();
  paintWith(clock);
  const seen: { frame: number; elapsedMs: number }[] = [];
  const run = createFramePolicy({ name: 'glide', clock }).arm(({ frame, elapsedMs }) => {
    seen.push({ frame, elapsedMs });
    return frame === 3 ? 'done' : undefined;
  });
  await clock.advance(1000);
  expect(seen).toEqual([]);

  attention('focused');
  await clock.advance(25);
  attention('blurred');
  await clock.advance(5000);
  expect(clock.pendingMs()).toEqual([]);
  attention('focused');
  await clock.advance(1000);
  expect(seen).toEqual([
    { frame: 0, elapsedMs: 0 },
    { frame: 1, elapsedMs: 10 },
    { frame: 2, elapsedMs: 25 },
    { frame: 3, elapsedMs: 35 },
  ]);
  await expect(run.stopped).resolves.toEqual({ policyName: 'glide', reason: 'done' });
});

test('in the mode "hidden" a blurred window keeps painting', async () => {
  attention('blurred');
  const clock = createManualClock();
  paintWith(clock);
  const onFrame = vi.fn();
  const run = createFramePolicy({ name: 'glide', park: 'hidden', clock }).arm(onFrame);
  await clock.advance(30);
  attention('hidden');
  await clock.advance(30);
  expect(onFrame).toHaveBeenCalledTimes(3);
  run.cancel();
  run.cancel();
  await expect(run.stopped).resolves.toEqual({ policyName: 'glide', reason: 'cancelled' });
  attention('focused');
  expect(clock.pendingMs()).toEqual([]);
});

test('a frame that fails ends its run, and is reported by its class', async () => {
  attention('focused');
  const clock = createManualClock();
  paintWith(clock);
  const report = vi.fn();
  const fault = new TypeError('no such node');
  const run = createFramePolicy({ name: 'glide', report, clock }).arm(({ frame }) => {
    if (frame === 2) throw fault;
  });
  await clock.advance(100);
  await expect(run.stopped).resolves.toEqual({ policyName: 'glide', reason: 'run-failed', cause: fault });
  expect(report.mock.calls).toEqual([
    [{ policyName: 'glide', reason: 'run-failed', errorClass: 'TypeError' }],
  ]);
});

test('steps run one after another while they ask for more and the page is visible', async () => {
  attention('focused');
  const clock = createManualClock();
  const rows = ['a', 'b', 'c'];
  createStepPolicy({ name: 'estimate-warm', clock }).arm(() => {
    rows.shift();
    if (rows.length === 1) attention('hidden');
    return rows.length > 0 ? 'continue' : 'done';
  });
  await clock.advance(100);
  expect(rows).toEqual(['c']);
  attention('blurred');
  await clock.advance(0);
  expect(rows).toEqual([]);
  expect(clock.pendingMs()).toEqual([]);
});

test('listeners hear of each change of attention once', () => {
  attention('focused');
  const source = createDocumentActivitySource();
  const heard: string[] = [];
  const subscription = source.subscribe((activity) => heard.push(activity));
  attention('blurred');
  attention('hidden');
  attention('focused');
  subscription.dispose();
  attention('hidden');
  expect(heard).toEqual(['unfocused', 'hidden', 'focused']);
  expect(source.read()).toBe('hidden');
});

test('a rest begins a set time after the last input, and ends with the next one', async () => {
  const clock = createManualClock();
  const rest = createInputRest({ name: 'rest', kinds: ['keydown'], afterMs: 1000, clock });
  const seen: [atMs: number, isResting: boolean][] = [];
  const stop = rest.subscribe(() => seen.push([clock.monotonicNow(), rest.isResting()]));
  const press = () => document.dispatchEvent(new Event('keydown'));
  const began = clock.monotonicNow();
  await clock.advance(900);
  press();
  await clock.advance(2000);
  press();
  press();
  await clock.advance(1000);
  stop();
  press();
  expect(seen.map(([atMs, isResting]) => [atMs - began, isResting])).toEqual([
    [1900, true],
    [2900, false],
    [3900, true],
  ]);
  expect(clock.pendingMs()).toEqual([]);
});

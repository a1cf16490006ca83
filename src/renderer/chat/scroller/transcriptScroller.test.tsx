import { expect, onTestFinished, test } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import type { SavedScrollPosition } from './anchors/savedPosition.ts';
import type { ResizeEntry } from './environment.ts';
import type { VirtualRowModel } from './layout/types.ts';
import { measuredPart, streamingPolicy } from './measuring/measuredPart.ts';
import type { NavigationTarget } from './motion/navigationTarget.ts';
import type { ScrollerOptions } from './options.ts';
import { fixed, optionsOf, row, rowsOf } from './testing/rows.ts';
import { TranscriptScroller } from './transcriptScroller.ts';

/** A viewport of 600 px, with the clock and the observer in the test's hand. */
function open(rows: readonly VirtualRowModel[], more: Partial<ScrollerOptions> = {}) {
  const clock = createManualClock();
  const page = { framesPaused: false, reducedMotion: false };
  let report: (entries: readonly ResizeEntry[]) => void;
  const scroller = new TranscriptScroller(
    {
      now: () => clock.monotonicNow(),
      scheduleDeadline: (run, delayMs) => clock.schedule(delayMs, run).dispose,
      requestFrame: (run) => clock.schedule(16, () => page.framesPaused || run(clock.monotonicNow())).dispose,
      createResizeObserver(onResize) {
        report = onResize;
        return { observe() {}, unobserve() {}, disconnect() {} };
      },
      readElementHeightPx: (element) => Number(element.getAttribute('height')),
      queueObserverMicrotask: (run) => void clock.schedule(0, run),
      publishObserverUpdate: (run) => run(),
      get reducedMotion() {
        return page.reducedMotion;
      },
      isFrameClockPaused: () => page.framesPaused,
    },
    optionsOf(rows, more),
  );
  const newElement = () =>
    Object.defineProperty(document.createElement('div'), 'clientHeight', { value: 600 });
  const element = newElement();
  scroller.bindScrollElement(element);
  scroller.mount();
  onTestFinished(() => scroller.unmount());
  const drawn = new Map<string, HTMLElement>();
  /** Gives a row its height on the page, which the observer hasn't reported yet. */
  function draw(rowId: string, heightPx: number) {
    const target = drawn.get(rowId) ?? document.createElement('div');
    drawn.set(rowId, target);
    target.setAttribute('height', `${heightPx}`);
    scroller.rowRefs(rowId).row(target);
    return target;
  }
  return {
    scroller,
    element,
    page,
    clock,
    newElement,
    update: (next: readonly VirtualRowModel[], changed: Partial<ScrollerOptions> = {}) =>
      scroller.update(optionsOf(next, { ...more, ...changed })),
    topOf: (rowId: string) => scroller.snapshot.geometry.offsetOf(rowId)! - element.scrollTop,
    outcome: () => scroller.getInteractionState().latestNavigationCompletion?.outcome.kind,
    jump: (target: NavigationTarget) => scroller.navigate({ kind: 'instant', target, origin: 'test' }),
    glide: (target: NavigationTarget, timeoutMs = 1200) =>
      scroller.navigate({ kind: 'smooth', target, origin: 'test', watchdog: { kind: 'bounded', timeoutMs } }),
    wheel(deltaY: number) {
      element.dispatchEvent(new WheelEvent('wheel', { deltaY, deltaX: 0 }));
      element.scrollTop += deltaY;
      element.dispatchEvent(new Event('scroll'));
    },
    draw,
    async measure(rowId: string, heightPx: number) {
      report([{ target: draw(rowId, heightPx), heightPx }]);
      await clock.advance(0);
    },
  };
}

const toRow = (rowId: string, align: 'start' | 'center' | 'nearest' = 'start') =>
  ({ kind: 'row', rowId, align, offsetPx: 0 }) as const;

test('any run of splices gives the offsets that a fresh sum gives', () => {
  let rows = rowsOf(300);
  const { scroller, update } = open(rows);
  let seed = 7;
  const below = (limit: number) => (seed = (seed * 48_271) % 2_147_483_647) % limit;
  for (let step = 1; step < 200; step++) {
    const at = step % 3 ? rows.length - 1 - below(6) : below(rows.length);
    const parts = [fixed(below(90))];
    const inserted =
      step % 2
        ? [row(rows[at]!.rowId, { revision: step, parts, gapAfterPx: below(5) })]
        : rowsOf(below(4), `s${step}-`);
    rows = rows.toSpliced(at, step % 2 || below(3), ...inserted);
    update(rows);
    const fresh = open(rows).scroller.snapshot.geometry;
    const { geometry } = scroller.snapshot;
    expect(rows.map(({ rowId }) => geometry.offsetOf(rowId))).toEqual(
      rows.map((_, index) => fresh.offsetAt(index)),
    );
    expect(geometry.totalSizePx).toBe(fresh.totalSizePx);
  }
});

test('the place is kept when its row folds into a group, and when it vanishes', () => {
  const rows = rowsOf(50);
  const { jump, update, topOf } = open(rows);
  jump(toRow('r20'));
  const group = row('group');
  group.identity = { ...group.identity, bubbleIds: ['r19', 'r20'] };
  update(rows.toSpliced(19, 2, group));
  expect(topOf('group')).toBe(0);
  update(rows.toSpliced(10, 11));
  expect(topOf('r21')).toBe(100);
});

test('a height above the reader waits until the wheel rests, and survives a splice around its row', async () => {
  const rows = rowsOf(50);
  const { scroller, wheel, measure, clock, topOf, update } = open(rows);
  wheel(-1000);
  await measure('r30', 160);
  expect(scroller.snapshot.totalSizePx).toBe(5000);
  await clock.advance(251);
  expect([scroller.snapshot.totalSizePx, topOf('r34')]).toEqual([5060, 0]);
  update([row('older'), ...rows, row('newer')]);
  expect([scroller.snapshot.totalSizePx, topOf('r34')]).toEqual([5260, 0]);
});

test('the view doesn’t follow the end while a pointer is held or following is suspended, and catches up later', async () => {
  const rows = rowsOf(12);
  const { scroller, element, update, clock } = open(rows.slice(0, 10));
  element.dispatchEvent(new Event('pointerdown'));
  update(rows.slice(0, 11));
  await clock.advance(1000);
  expect(scroller.bottom.distanceFromBottomPx()).toBe(100);
  document.dispatchEvent(new Event('pointerup'));
  await clock.advance(1);
  expect(element.scrollTop).toBe(500);

  update(rows, { followState: { kind: 'suspended' } });
  expect(element.scrollTop).toBe(500);
  update(rows, { followState: { kind: 'active' } });
  expect(element.scrollTop).toBe(600);
});

test('a control that scrolls for the reader releases the end, and pins it again on reaching it', () => {
  const { scroller, element } = open(rowsOf(20));
  const places = [300, 9999].map((scrollTopPx) => {
    scroller.writeUserInputProxyOffset(scrollTopPx);
    const { direction, bottomPin } = scroller.getInteractionState();
    return [element.scrollTop, direction, bottomPin];
  });
  expect(places).toEqual([
    [300, -1, 'released'],
    [1400, 1, 'pinned'],
  ]);
});

test('a kept row stays when it unfolds at the end', async () => {
  const { scroller, measure, topOf } = open(rowsOf(10));
  scroller.keepRowOnce('r8');
  await measure('r8', 400);
  expect(topOf('r8')).toBe(400);
});

test('a kept row stays where it is seen, also just after something has scrolled almost to the end', async () => {
  const { scroller, element, wheel, clock, topOf } = open(rowsOf(20));
  wheel(-500);
  await clock.advance(5000);
  element.scrollTop = 1380;
  scroller.keepRowOnce('r18');
  expect(topOf('r18')).toBe(420);
});

test('a saved position waits for its row, and outlives a change of element', async () => {
  let saved: SavedScrollPosition | undefined;
  const restoreSlot = { get: () => saved, set: (position: SavedScrollPosition) => void (saved = position) };
  const rows = rowsOf(50);
  const first = open(rows, { restoreSlot });
  first.wheel(-3370);
  first.scroller.unmount();

  const second = open(rows.slice(30), { restoreSlot });
  expect(second.scroller.bottom.isPinnedToBottom()).toBe(true);
  second.update(rows);
  expect(second.topOf('r10')).toBe(-30);
  const other = second.newElement();
  second.scroller.bindScrollElement(other);
  expect(other.scrollTop).toBe(1030);
});

test('a saved position is found again without the unread line that stood at the top', () => {
  let saved: SavedScrollPosition | undefined;
  const restoreSlot = { get: () => saved, set: (position: SavedScrollPosition) => void (saved = position) };
  const rows = rowsOf(50);
  const line = row('line');
  line.identity = { ...line.identity, bubbleIds: [] };
  const first = open(rows.toSpliced(10, 0, line), { restoreSlot });
  first.wheel(-3470);
  first.scroller.unmount();
  expect(open(rows, { restoreSlot }).topOf('r10')).toBe(70);
});

test('the view stays when a streamed reply shrinks (a typeset formula) and then grows by a line', async () => {
  const rows = rowsOf(20);
  const reply = (revision: number) =>
    row('reply', { revision, parts: [measuredPart('body', 100, streamingPolicy)] });
  const { element, update, draw, measure } = open([...rows, reply(0)], { isGenerating: true });
  await measure('reply', 100);
  await measure('reply', 78);
  draw('reply', 100);
  update([...rows, reply(1)]);
  expect(element.scrollTop).toBe(1500);
  // Without a new line, the view follows the end of the smaller reply.
  draw('reply', 78);
  update([...rows, reply(2)]);
  expect(element.scrollTop).toBe(1478);
});

type Stage = ReturnType<typeof open>;
test.each<[string, number, (stage: Stage) => unknown]>([
  ['target-reached', 2750, ({ glide }) => glide(toRow('r30', 'center'))],
  ['target-reached', 4400, ({ glide }) => glide(toRow('r46', 'nearest'))],
  ['target-reached', 3000, ({ glide, page }) => [(page.framesPaused = true), glide(toRow('r30'))]],
  ['reduced-motion', 3000, ({ glide, page }) => [(page.reducedMotion = true), glide(toRow('r30'))]],
  ['watchdog-expired', 3000, ({ glide }) => glide(toRow('r30'), 100)],
  ['user-interrupted', 4390, ({ glide, wheel }) => [glide(toRow('r30')), wheel(-10)]],
  ['target-unresolved', 2400, ({ glide, update }) => [glide(toRow('r5')), update(rowsOf(50).slice(20))]],
])('a smooth navigation ends as %s at %d px, and leaves nothing running', async (outcome, scrollTop, act) => {
  const stage = open(rowsOf(50));
  act(stage);
  await stage.clock.advance(1000);
  expect([stage.outcome(), stage.element.scrollTop]).toEqual([outcome, scrollTop]);
  expect(stage.clock.pendingMs()).toEqual([]);
});

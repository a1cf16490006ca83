import { expect, test } from 'vitest';
import {
  type RenderTrace,
  type RenderTraceMessage,
  renderTrace,
  type TraceRoot,
} from '../../../contracts/host/renderTrace.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import type { Fiber } from './fibers.ts';
import { createTraceBook } from './traceBook.ts';

const nothingRendered = { child: null, alternate: null, type: null, elementType: null } as Fiber;

function openBook() {
  const clock = createManualClock();
  const book = createTraceBook({ clock, sampleRate: 1 });
  const messages: RenderTraceMessage[] = [];
  book.connect((message) => void messages.push(JSON.parse(message) as RenderTraceMessage));
  return {
    clock,
    book,
    take: (root: DistributiveOmit<TraceRoot, 'startMs'>) =>
      book.takeRoot({ root: { ...root, startMs: clock.monotonicNow() } as TraceRoot }),
    commit() {
      book.commit(nothingRendered, 'normal');
      book.postCommit();
    },
    /** The traces sent to the host, each checked for its format. */
    traces: () =>
      messages.map((message) => {
        const trace: RenderTrace = 'boot' in message ? message.boot : message;
        expect(renderTrace.check(trace, [])).toMatchObject({ ok: true });
        return trace;
      }),
  };
}
type DistributiveOmit<T, Key extends PropertyKey> = T extends unknown ? Omit<T, Key> : never;

const click = { kind: 'interaction', event: 'click', route: 'home', target: 'button' } as const;
const opening = {
  kind: 'navigation',
  action: 'open',
  surface: 'overlay',
  entrypointId: 'settings/all',
} as const;

test('a click and the view that it opens are one trace, which later clicks only add to', async () => {
  const { clock, book, take, commit, traces } = openBook();
  take(click);
  await clock.advance(20);
  take(opening);
  const startMs = clock.monotonicNow();
  book.notePresented({ entrypointId: 'settings/all', surface: 'overlay', commitClass: 'default', startMs });
  await clock.advance(100);
  commit();
  book.noteCommitted('settings/all', clock.monotonicNow());
  take(click);
  await clock.advance(10);
  take(click);
  await clock.advance(2000);
  expect(traces()).toMatchObject([
    {
      root: { ...opening, startMs: startMs - 20, absorbedInputs: 1 },
      closedBy: 'quiet',
      commitCount: 1,
      presentedMs: startMs + 100,
    },
  ]);
});

test('typing is one trace up to a limit, and another action ends it', async () => {
  const { clock, take, commit, traces } = openBook();
  const type = { ...click, event: 'keydown', target: 'textbox' } as const;
  for (let time = 0; time < 101; time++) {
    take(type);
    take({ ...type, event: 'input' });
    commit();
    await clock.advance(100);
  }
  take(click);
  await clock.advance(2000);
  expect(traces().map(({ closedBy, commitCount }) => [closedBy, commitCount])).toEqual([
    ['cap', 100],
    ['superseded', 1],
  ]);
});

test('the start is reported once, with what was rendered or only with its time', async () => {
  const early = openBook();
  early.book.noteBoot({ startMs: 0, presentedMs: null });
  early.take(click);
  early.commit();
  early.book.noteBoot({ startMs: 0, presentedMs: early.clock.monotonicNow() });
  early.commit();
  early.book.noteBoot({ startMs: 0, presentedMs: 9 });
  expect(early.traces()).toMatchObject([{ root: { kind: 'boot' }, closedBy: 'presented', commitCount: 2 }]);

  const late = openBook();
  late.book.noteBoot({ startMs: 1, presentedMs: 7 });
  late.book.noteBoot({ startMs: 1, presentedMs: 8 });
  expect(late.traces()).toMatchObject([{ endMs: 7, spans: [] }]);
});

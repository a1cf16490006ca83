import { expect, test } from 'vitest';
import { keepOpen, type OpenTurn } from './keepOpen.ts';
import { createRetryPolicy } from './retry.ts';
import { createManualClock } from './testing/manualClock.ts';

function open() {
  const clock = createManualClock();
  const pace = { name: 'stream', initialDelayMs: 1000, maxDelayMs: 4000, mode: 'until-signal' } as const;
  const turns: (OpenTurn & PromiseWithResolvers<'over' | void>)[] = [];
  const line = keepOpen(createRetryPolicy({ ...pace, clock }), (turn) => {
    const served = { ...turn, ...Promise.withResolvers<'over' | void>() };
    turn.signal.addEventListener('abort', () => served.reject(new Error('aborted')));
    turns.push(served);
    return served.promise;
  });
  /** Closes the newest turn, and says how long the line waits after it. */
  const waitAfter = async (close: (turn: (typeof turns)[number]) => void) => {
    close(turns.at(-1)!);
    await clock.advance(0);
    const [waitMs = 0] = clock.pendingMs();
    return waitMs;
  };
  return { clock, turns, line, waitAfter };
}

test('the waits grow until the other side answers, however a turn ends', async () => {
  const { clock, turns, waitAfter } = open();
  const waits: number[] = [];
  for (const close of [
    (turn) => turn.resolve(),
    (turn) => turn.reject(new Error('lost')),
    (turn) => turn.end(),
    (turn) => (turn.noteAnswered(), turn.end()),
    (turn) => turn.resolve(),
  ] satisfies Parameters<typeof waitAfter>[0][]) {
    waits.push(await waitAfter(close));
    await clock.advance(waits.at(-1)!);
  }
  expect(waits).toEqual([1000, 2000, 4000, 1000, 2000]);
  expect(turns.map(({ signal }) => signal.aborted)).toEqual([true, true, true, true, true, false]);
});

test('waking the line ends its wait, or skips the next one if a turn is still open', async () => {
  const { clock, turns, line, waitAfter } = open();
  await waitAfter((turn) => turn.resolve());
  line.wake();
  await clock.advance(0);
  expect(turns).toHaveLength(2);
  line.wake();
  expect(await waitAfter((turn) => turn.resolve())).toBe(0);
  expect(turns).toHaveLength(3);
  expect(await waitAfter((turn) => turn.resolve())).toBe(4000);
});

test.each<[string, (bench: ReturnType<typeof open>) => void]>([
  ['that is over', ({ turns }) => turns[0]!.resolve('over')],
  ['that is dropped while open', ({ line }) => line.dispose()],
  ['that is dropped while it waits', ({ turns, line }) => (turns[0]!.resolve(), setImmediate(line.dispose))],
])('a line %s is not opened again', async (_, stop) => {
  const bench = open();
  stop(bench);
  await bench.line.ended;
  expect([bench.turns.length, bench.turns[0]!.signal.aborted, bench.clock.pendingMs()]).toEqual([
    1,
    true,
    [],
  ]);
});

import { act, type ReactNode, use } from 'react';
import { expect, test, vi } from 'vitest';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import type { ReadState } from '../../../foundation/resources/readState.ts';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { combineReads } from './combineReads.ts';
import { ReadEnvironmentContext, type ReadStatusProps } from './readEnvironment.ts';
import { ReadGroup } from './ReadGroup.tsx';
import { ReadGroupContext } from './ReadStatusRows.tsx';
import { readRowsOrStatus } from './readRows.ts';
import { combineReadStates, winnerOf } from './readStates.ts';
import { useKeyedStoreRead, useStoreRead } from './useStoreRead.ts';

const failure = { code: 'x/y', boundary: 'host', retry: { owner: 'client', command: 'read' } } as const;
const loading = { status: 'loading' } as const;
const failed = { status: 'failed', failure } as const;
const ready = (value: number) => ({ status: 'ready', value }) as const;
const definition = (name: string) => ({ name, copy: `${name} failed` as MessageId });

/** Placeholders in words, such as "a failed [retry]". */
function ReadStatus(props: ReadStatusProps) {
  if (props.state === 'loading')
    return <p>{`${props.read} loads${props.reservesRetry ? ' with room' : ''}`}</p>;
  const { copy, retry } = props;
  return (
    <p>
      {copy.message}
      {retry && <button onClick={retry.run}>{retry.isPending ? 'waits' : 'retry'}</button>}
    </p>
  );
}
const inWindow = (children: ReactNode, fields: object = {}) => (
  <ReadEnvironmentContext
    value={{ ReadStatus, overrides: null, rereading: null, isBoxParked: null, ...fields }}
  >
    {children}
  </ReadEnvironmentContext>
);

test.each([
  ['both are there', ready(1), ready(2), ready(3)],
  ['one isn’t there yet', ready(1), loading, loading],
  ['one is read again', ready(1), { status: 'loading', previous: 2 }, { status: 'loading', previous: 3 }],
  ['both failed, and the first speaks', failed, { ...failed, failure: { ...failure, code: 'z' } }, failed],
  [
    'one can’t be had',
    failed,
    { status: 'unavailable', reason: 'r' },
    { status: 'unavailable', reason: 'r' },
  ],
] satisfies [string, ReadState<number>, ReadState<number>, ReadState<number>][])(
  'combines two reads when %s',
  (_, first, second, want) =>
    expect(combineReadStates(first, second, winnerOf(first, second), (a, b) => a + b)).toEqual(want),
);

test('a failed read keeps its last value, or else shows a retry button that waits for the next result', async () => {
  const cell = createCell<ReadState<number>>(failed);
  const refresh = vi.fn();
  const Screen = () =>
    useStoreRead(definition('a'), cell, refresh).row({ value: (value, phase) => `${value} ${phase}` });
  const { container } = await mount(inWindow(<Screen />));
  expect(container.textContent).toBe('a failedretry');
  await act(async () => container.querySelector('button')!.click());
  expect(refresh).toHaveBeenCalledOnce();
  expect(container.textContent).toBe('a failedwaits');
  await act(async () => cell.set(ready(1)));
  await act(async () => cell.set({ ...failed, previous: 1 }));
  expect(container.textContent).toBe('1 stale');
});

test('while offline, a first failure shows as loading', async () => {
  const cell = createCell<ReadState<number>>(failed);
  const rereading = {
    rereadSubscriber: () => cell.subscribe,
    quietCold: createCell({ isOffline: true, held: new Set() }),
  };
  const Screen = () => useStoreRead(definition('a'), cell, () => {}).row({ value: String });
  const { container } = await mount(inWindow(<Screen />, { rereading }));
  expect(container.textContent).toBe('a loads');
});

test('without a key nothing is read', async () => {
  const store = { snapshotsFor: vi.fn(), refresh: vi.fn() };
  const Screen = () => {
    const view = useKeyedStoreRead<number>(definition('a'), '', store);
    view.source.retry();
    return view.panel({ value: String, empty: 'nothing' });
  };
  const { container } = await mount(inWindow(<Screen />));
  expect(container.textContent).toBe('nothing');
  expect([store.snapshotsFor, store.refresh].flatMap(({ mock }) => mock.calls)).toEqual([]);
});

test('several failures on a screen share one message and one retry; a single one shows its own', async () => {
  const cells = [0, 1, 2].map(() => createCell<ReadState<readonly number[]>>(loading));
  const refresh = vi.fn();
  const Status = () => use(ReadGroupContext).status;
  const Screen = () => {
    const views = [
      useStoreRead(definition('a'), cells[0]!, refresh),
      useStoreRead(definition('b'), cells[1]!, refresh),
      useStoreRead(definition('c'), cells[2]!, refresh),
    ];
    const sections = views.map((view) =>
      readRowsOrStatus(view).flatMap((row) => (typeof row === 'number' ? [] : [row])),
    );
    return (
      <ReadGroup {...definition('all')} sections={sections}>
        <Status />
        {views.map((view, index) => (
          <i key={index}>{view.row({ value: (list) => list.join() })}</i>
        ))}
      </ReadGroup>
    );
  };
  const { container } = await mount(inWindow(<Screen />));
  const set = (...states: ReadState<readonly number[]>[]) =>
    act(async () => states.forEach((state, index) => cells[index]!.set(state)));
  expect(container.textContent).toBe('a loads with roomb loads with roomc loads with room');
  await set(failed, loading, loading);
  expect(container.textContent).toBe('all loads with room');
  await set(failed, failed, { status: 'ready', value: [7] });
  expect(container.textContent).toBe('all failedretry7');
  await act(async () => container.querySelector('button')!.click());
  expect(refresh).toHaveBeenCalledTimes(2);
  await set(failed, { status: 'ready', value: [8] });
  expect(container.textContent).toBe('a failedretry87');
});

test('retrying combined reads repeats only the one that failed', async () => {
  const [readA, readB] = [vi.fn(), vi.fn()];
  const [a, b] = [createCell<ReadState<number>>(ready(1)), createCell<ReadState<number>>(failed)];
  const Screen = () => {
    const both = combineReads(
      useStoreRead(definition('a'), a, readA),
      useStoreRead(definition('b'), b, readB),
      (x, y) => x + y,
    );
    return both
      .staleAs(9)
      .row({ value: (sum, phase) => <button onClick={both.source.retry}>{`${sum} ${phase}`}</button> });
  };
  const { container } = await mount(inWindow(<Screen />));
  expect(container.textContent).toBe('9 stale');
  await act(async () => container.querySelector('button')!.click());
  expect([readA.mock.calls.length, readB.mock.calls.length]).toEqual([0, 1]);
});

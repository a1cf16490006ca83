import { act } from 'react';
import { expect, test } from 'vitest';
import { createCell } from '../../../foundation/resources/cell.ts';
import { batch } from '../../../foundation/resources/flushScheduler.ts';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { useStoreSelector } from './useStoreSelector.ts';

type Row = { name: string; unread: number };

test('a component renders only when its own selection changes, and all share one subscription', async () => {
  let observed = 0;
  const onObserved = () => {
    observed++;
    return () => {
      observed--;
    };
  };
  const rows = createCell<Row[]>(
    [
      { name: 'Ada', unread: 1 },
      { name: 'Bo', unread: 2 },
    ],
    { onObserved },
  );
  const drawn: string[] = [];
  const Name = ({ index, field }: { index: number; field: keyof Row }) => {
    const value = useStoreSelector(rows, (all) => all[index]?.[field]);
    drawn.push(`${index} ${value}`);
    return <i>{value}</i>;
  };
  const view = (field: keyof Row) => [
    <Name key="a" index={0} field={field} />,
    <Name key="b" index={1} field="name" />,
  ];
  const { container, render, unmount } = await mount(view('name'));
  expect([rows.observerCount, observed]).toEqual([1, 1]);

  drawn.length = 0;
  await act(async () =>
    rows.update(([ada, bo]) => [
      { ...ada!, unread: 5 },
      { ...bo!, name: 'Bob' },
    ]),
  );
  expect(drawn).toEqual(['1 Bob']);
  // A change ignored by the old selection shows in the new one.
  await render(view('unread'));
  expect(container.textContent).toBe('5Bob');

  await unmount();
  expect([rows.observerCount, observed]).toEqual([0, 0]);
});

test('a change between rendering and subscribing is not lost, nor is a change of store', async () => {
  const first = createCell('a');
  const second = createCell('x');
  const View = ({ store }: { store: typeof first }) => {
    const value = useStoreSelector(store, (text) => text);
    return <i ref={() => store.update((text) => (text.length < 2 ? `${text}!` : text))}>{value}</i>;
  };
  const { container, render } = await mount(<View store={first} />);
  expect(container.textContent).toBe('a!');
  await render(<View store={second} />);
  expect(container.textContent).toBe('x!');
  await act(async () => first.set('gone'));
  expect(container.textContent).toBe('x!');
});

test('a row whose value is removed unmounts without an error', async () => {
  const rows = createCell<Record<string, { name: string }>>({ a: { name: 'Ada' }, b: { name: 'Bo' } });
  const Row = ({ id }: { id: string }) => <i>{useStoreSelector(rows, (all) => all[id]!.name)}</i>;
  const List = () => useStoreSelector(rows, Object.keys).map((id) => <Row key={id} id={id} />);
  const { container } = await mount(<List />);
  await act(async () => batch(() => rows.set({ b: { name: 'Bo' } })));
  expect(container.textContent).toBe('Bo');
});

import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { useControllableState } from './useControllableState.ts';

async function mountCounter(value?: number) {
  const onChange = vi.fn();
  let set!: (next: number | ((old: number) => number)) => void;
  const Counter = ({ shown }: { shown: number | undefined }) => {
    const [count, setCount] = useControllableState(shown, 1, onChange, 'Counter');
    set = setCount;
    return count;
  };
  const { container, render } = await mount(<Counter shown={value} />);
  return {
    onChange,
    set: (next: number | ((old: number) => number)) => act(async () => set(next)),
    control: (shown: number | undefined) => render(<Counter shown={shown} />),
    text: () => container.textContent,
  };
}

test('an uncontrolled state changes first, and each real change is reported once', async () => {
  const counter = await mountCounter();
  await counter.set((old) => old + 1);
  await counter.set(2);
  expect([counter.text(), counter.onChange.mock.calls]).toEqual(['2', [[2]]]);
});

test('with a controlled state, changes are only requested from the caller', async () => {
  const counter = await mountCounter(5);
  await counter.set(5);
  await counter.set((old) => old + 1);
  expect([counter.text(), counter.onChange.mock.calls]).toEqual(['5', [[6]]]);
  await counter.control(undefined);
  expect([counter.text(), counter.onChange.mock.calls.length]).toEqual(['1', 1]);
});

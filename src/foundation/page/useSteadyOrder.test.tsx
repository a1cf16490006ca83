import { expect, test } from 'vitest';
import { mount } from './testing/mount.ts';
import { useSteadyOrder } from './useSteadyOrder.ts';

function Names({ ids, isHeld }: { ids: string; isHeld?: boolean }) {
  const items = Array.from(ids, (id) => ({ id }));
  return useSteadyOrder(items, 'id', isHeld).map(({ id }) => id);
}

test('in an open list, Bots stay where they are when one of them says something, and a new one comes last', async () => {
  const { container, render } = await mount(<Names ids="abc" />);
  await render(<Names ids="cab" />);
  expect(container.textContent).toBe('abc');
  await render(<Names ids="dcb" />);
  expect(container.textContent).toBe('bcd');
});

test('routines move once the pointer has left them', async () => {
  const { container, render } = await mount(<Names ids="abc" isHeld={false} />);
  await render(<Names ids="bca" isHeld />);
  expect(container.textContent).toBe('abc');
  await render(<Names ids="bca" isHeld={false} />);
  expect(container.textContent).toBe('bca');
});

import { expect, test } from 'vitest';
import { mount } from './testing/mount.ts';
import { useSteadyOrder } from './useSteadyOrder.ts';

function Names({ ids }: { ids: string }) {
  const items = Array.from(ids, (id) => ({ id }));
  return useSteadyOrder(items, 'id').map(({ id }) => id);
}

test('in an open list, Bots stay where they are when one of them says something, and a new one comes last', async () => {
  const { container, render } = await mount(<Names ids="abc" />);
  await render(<Names ids="cab" />);
  expect(container.textContent).toBe('abc');
  await render(<Names ids="dcb" />);
  expect(container.textContent).toBe('bcd');
});

import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { SlotActions } from './SlotFrame.tsx';
import type { SlotCard } from './useSlotCard.ts';

test('pressing Skip just as the button to share takes its place shares nothing', async () => {
  const run = vi.fn(async () => {});
  const card = { draft: {}, problems: [] as string[], isCurrent: true } as SlotCard;
  const { container, render } = await mount(<SlotActions card={card} />);
  expect(container.textContent).toBe('Skip');
  await render(<SlotActions card={card} apply={{ count: 5, run }} />);
  const press = new MouseEvent('click', { bubbles: true, detail: 1 });
  await act(async () => container.querySelector('button')!.dispatchEvent(press));
  expect(run).not.toHaveBeenCalled();
});

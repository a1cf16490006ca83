import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { AccountRemoval } from './RemoveAccountButton.tsx';

test('a double click on “Remove” leaves the account in, and only a press of its own takes it out', async () => {
  const remove = vi.fn(async () => {});
  const { container } = await mount(
    <AccountRemoval pluginTitle="Calendar" kind="remove" isBusy={false} remove={remove} />,
  );
  const click = (detail: number) =>
    act(async () =>
      container.querySelector('button')!.dispatchEvent(new MouseEvent('click', { detail, bubbles: true })),
    );
  await click(1);
  await click(2);
  expect(remove).not.toHaveBeenCalled();
  await click(1);
  expect(remove).toHaveBeenCalledOnce();
});

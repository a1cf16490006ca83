import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { Dialog } from '../dialog/Dialog.tsx';
import { Select } from './Select.tsx';

const options = [
  { value: 'ask', label: 'Ask every time', description: 'Before each command' },
  { value: 'never', label: 'Never' },
];

test('the trigger shows what is chosen, and the list has a name in any case', async () => {
  const { container } = await mount(<Select.Root options={options} placeholder="Permission" defaultOpen />);
  const trigger = container.querySelector('button')!;
  expect(trigger.textContent).toBe('Permission');
  expect(document.querySelector('[role="listbox"]')!.getAttribute('aria-label')).toBe('Select an option');

  const [ask] = document.querySelectorAll<HTMLElement>('[role="option"]');
  const textOf = (attribute: string) => document.getElementById(ask!.getAttribute(attribute)!)?.textContent;
  expect([textOf('aria-labelledby'), textOf('aria-describedby')]).toEqual([
    'Ask every time',
    'Before each command',
  ]);
  await act(async () => ask!.click());
  expect(trigger.textContent).toBe('Ask every time');
});

test('a question that a choice raises gives the focus back to the trigger', async () => {
  const onValueChange = vi.fn();
  const view = (isAsking: boolean) => (
    <>
      <Select.Root options={options} value="ask" onValueChange={onValueChange} />
      <Dialog.Root open={isAsking} aria-label="Really?">
        <button type="button">Cancel</button>
      </Dialog.Root>
    </>
  );
  const { container, render } = await mount(view(false));
  onValueChange.mockImplementation(() => void render(view(true)));
  const trigger = container.querySelector('button')!;
  await act(async () => trigger.focus());
  await act(async () => trigger.click());
  const [, never] = document.querySelectorAll<HTMLElement>('[role="option"]');
  await act(async () => never!.focus());
  await act(async () => never!.click());
  await expect.poll(() => document.activeElement?.textContent).toBe('Cancel');
  await render(view(false));
  await expect.poll(() => document.activeElement).toBe(trigger);
});

test('a chosen option that leaves the list leaves the choice as it is', async () => {
  const onValueChange = vi.fn();
  const microphones = ['built-in', 'headset'].map((value) => ({ value, label: value }));
  const view = (listed: typeof microphones, value: string) => (
    <Select.Root {...{ options: listed, value, onValueChange }} />
  );
  const { container, render } = await mount(view(microphones, 'built-in'));
  await render(view(microphones, 'headset'));
  await act(async () => container.querySelector('button')!.click());
  await expect.poll(() => document.querySelectorAll('[role="option"]').length).toBe(2);
  await render(view(microphones.slice(0, 1), 'headset'));
  await expect.poll(() => document.querySelectorAll('[role="option"]').length).toBe(1);
  await act(async () => {});
  expect(onValueChange).not.toHaveBeenCalled();
});

test('a letter that is typed beside the closed list leaves the choice as it is', async () => {
  const onValueChange = vi.fn();
  const { container } = await mount(<Select.Root {...{ options, value: 'ask', onValueChange }} />);
  const trigger = container.querySelector('button')!;
  await act(async () => trigger.click());
  await act(async () => document.querySelector<HTMLElement>('[role="option"]')!.click());
  onValueChange.mockClear();
  await act(async () => trigger.focus());
  await act(async () => trigger.dispatchEvent(new KeyboardEvent('keydown', { key: 'n', bubbles: true })));
  expect(onValueChange).not.toHaveBeenCalled();
});

test('a blank that follows Escape chooses nothing while the list fades out', async () => {
  vi.spyOn(Element.prototype, 'getAnimations').mockReturnValue([
    { finished: new Promise(() => {}) } as unknown as Animation,
  ]);
  const onValueChange = vi.fn();
  const { container } = await mount(<Select.Root {...{ options, value: 'ask', onValueChange }} />);
  await act(async () => container.querySelector('button')!.click());
  const never = [...document.querySelectorAll<HTMLElement>('[role="option"]')].at(-1)!;
  await act(async () => never.focus());
  for (const key of ['Escape', ' ']) {
    const press = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
    await act(async () => never.dispatchEvent(press));
  }
  expect(onValueChange).not.toHaveBeenCalled();
});

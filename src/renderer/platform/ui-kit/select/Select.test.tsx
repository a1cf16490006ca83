import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { Dialog } from '../dialog/Dialog.tsx';
import { Select } from './Select.tsx';

const options = [
  { value: 'ask', label: 'Ask every time', description: 'Before each command' },
  { value: 'never', label: 'Never' },
];

test('the trigger shows the chosen option, and the list always has an accessible name', async () => {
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

test('a dialog opened by a choice returns the focus to the select’s trigger', async () => {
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

test('the trigger has the focus again once the choice is saved, which disables it meanwhile', async () => {
  const onValueChange = vi.fn();
  const view = (disabled: boolean) => <Select.Root options={options} {...{ disabled, onValueChange }} />;
  const { container, render } = await mount(view(false));
  onValueChange.mockImplementation(() => void render(view(true)));
  const trigger = container.querySelector('button')!;
  await act(async () => trigger.focus());
  await act(async () => trigger.click());
  const [, never] = document.querySelectorAll<HTMLElement>('[role="option"]');
  await act(async () => never!.focus());
  await act(async () => never!.click());
  await expect.poll(() => document.activeElement).toBe(document.body);
  await render(view(false));
  expect(document.activeElement).toBe(trigger);
});

test('while a list is open, added or removed options don’t move the others or change the choice', async () => {
  const onValueChange = vi.fn();
  const view = (...microphones: string[]) => (
    <Select.Root
      options={microphones.map((value) => ({ value, label: value }))}
      {...{ value: 'built-in', onValueChange }}
    />
  );
  const { container, render } = await mount(view('built-in', 'headset'));
  await act(async () => container.querySelector('button')!.click());
  await render(view('camera', 'headset'));
  const listed = [...document.querySelectorAll<HTMLElement>('[role="option"]')];
  expect(listed.map(({ textContent }) => textContent)).toEqual(['built-in', 'headset', 'camera']);
  for (const option of listed.slice(0, 2)) await act(async () => option.click());
  await act(async () => {});
  expect(onValueChange.mock.calls.map(([chosen]) => chosen)).toEqual(['headset']);
});

test('Escape still closes the list if the focused option has just been removed', async () => {
  const { container, render } = await mount(<Select.Root options={options} />);
  const trigger = container.querySelector('button')!;
  await act(async () => trigger.click());
  const ask = document.querySelector<HTMLElement>('[role="option"]')!;
  await act(async () => ask.focus());
  await render(<Select.Root options={options.slice(1)} />);
  const escape = new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true });
  await act(async () => void ask.dispatchEvent(escape));
  await expect.poll(() => trigger.getAttribute('aria-expanded')).toBe('false');
});

test('typing a letter on the closed select doesn’t change its choice', async () => {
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

test.each([true, undefined])(
  'Tab chooses what the keys have found only where that is sent later: %s',
  async (isSentLater) => {
    const onValueChange = vi.fn();
    const { container } = await mount(
      <Select.Root {...{ options, value: 'ask', onValueChange }} choosesByTab={isSentLater} />,
    );
    const press = (key: string) =>
      act(async () => {
        const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
        document.activeElement!.dispatchEvent(event);
      });
    await act(async () => container.querySelector('button')!.click());
    const [ask, never] = document.querySelectorAll<HTMLElement>('[role="option"]');
    await act(async () => ask!.focus());
    await press('ArrowDown');
    await act(async () => never!.focus());
    await press('Tab');
    expect(onValueChange.mock.calls.map(([chosen]) => chosen)).toEqual(isSentLater ? ['never'] : []);
  },
);

test('Tab doesn’t choose an option that is only under the mouse, even after an earlier key search', async () => {
  const onValueChange = vi.fn();
  const { container } = await mount(
    <Select.Root {...{ options, value: 'ask', onValueChange }} choosesByTab />,
  );
  const trigger = container.querySelector('button')!;
  const press = (key: string) =>
    act(async () => {
      const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
      document.activeElement!.dispatchEvent(event);
    });
  const focusRow = (index: number) =>
    act(async () => document.querySelectorAll<HTMLElement>('[role="option"]')[index]!.focus());
  await act(async () => trigger.click());
  await focusRow(0);
  await press('n');
  await act(async () => trigger.click());
  await vi.waitFor(() => expect(trigger.getAttribute('aria-expanded')).toBe('false'));
  await act(async () => new Promise((resolve) => setTimeout(resolve, 50)));
  await act(async () => trigger.click());
  await focusRow(1);
  await press('Control');
  await press('Tab');
  expect(onValueChange).not.toHaveBeenCalled();
});

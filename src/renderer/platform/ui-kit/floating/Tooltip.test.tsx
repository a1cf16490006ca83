import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { isKeyHandled } from '../../input/unusedEscape.ts';
import { InstantDismiss } from './instantDismiss.ts';
import { Tooltip } from './Tooltip.tsx';

const shown = () => document.querySelector('[role="tooltip"]');

test('a tooltip’s content is created only on focus, and describes its trigger while shown', async () => {
  vi.useFakeTimers();
  const content = vi.fn(() => 'Find in chat');
  const onFocus = vi.fn();
  const { container } = await mount(
    <Tooltip content={content} openDelay={300} onFocus={onFocus}>
      <button type="button" aria-describedby="hint" />
    </Tooltip>,
  );
  const button = container.querySelector('button')!;
  const pass = (ms: number) => act(async () => vi.advanceTimersByTime(ms));
  await pass(1000);
  expect(content).not.toHaveBeenCalled();

  await act(async () => button.focus());
  await pass(299);
  expect(shown()).toBeNull();
  await pass(1);
  expect(shown()?.textContent).toBe('Find in chat');
  expect(button.getAttribute('aria-describedby')).toBe(`hint ${shown()!.id}`);
  expect(onFocus).toHaveBeenCalledOnce();

  await act(async () => button.blur());
  await pass(1000);
  expect(button.getAttribute('aria-describedby')).toBe('hint');
  vi.useRealTimers();
});

test('with instant dismissal on, no tooltip stays and none comes back', async () => {
  const view = (isOn: boolean) => (
    <InstantDismiss value={isOn}>
      <Tooltip content="Pin" defaultOpen>
        <button type="button" />
      </Tooltip>
    </InstantDismiss>
  );
  const { render } = await mount(view(false));
  expect(shown()).not.toBeNull();
  await render(view(true));
  expect(shown()).toBeNull();
  await render(view(false));
  expect(shown()).toBeNull();
});

test('Escape closes a tooltip for good, and still reaches what is below it', async () => {
  vi.useFakeTimers();
  const { container } = await mount(
    <Tooltip content="Pin" defaultOpen>
      <button type="button" />
    </Tooltip>,
  );
  await act(async () => container.querySelector('button')!.focus());
  const escape = new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true });
  const below = vi.fn();
  document.addEventListener('keydown', (event) => below(isKeyHandled(event)), { once: true });
  await act(async () => document.activeElement!.dispatchEvent(escape));
  expect(below).toHaveBeenCalledWith(false);
  await act(async () => vi.advanceTimersByTime(1000));
  expect(shown()).toBeNull();
  vi.useRealTimers();
});

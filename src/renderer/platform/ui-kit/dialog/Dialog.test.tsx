import { act } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { IsClosingContext } from '../../overlays/closingView.ts';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { Dialog } from './Dialog.tsx';

const dialog = () => document.querySelector('[role="dialog"]');

test('a close button whose onClick throws leaves the dialog open', async () => {
  const onOpenChange = vi.fn();
  const mountWith = (onClick: () => void) =>
    mount(
      <Dialog.Root defaultOpen onOpenChange={onOpenChange}>
        <Dialog.Close onClick={onClick} />
      </Dialog.Root>,
    );
  const press = () => act(async () => document.querySelector<HTMLElement>('.ui-dialog-close')!.click());

  const refused = vi.fn((event: Event) => event.preventDefault());
  window.addEventListener('error', refused, { once: true });
  const { unmount } = await mountWith(() => {
    throw new Error('Not yet');
  });
  await press();
  expect([dialog() !== null, onOpenChange.mock.calls.length]).toEqual([true, 0]);
  await unmount();

  await mountWith(() => {});
  await press();
  expect([dialog(), onOpenChange.mock.calls[0]?.[0]]).toEqual([null, false]);
});

test('focusing something behind a dialog focuses the dialog instead, starting with its first control', async () => {
  const { container } = await mount(
    <>
      <button type="button">Details</button>
      <Dialog.Root open aria-label="Account">
        <button type="button">Connect</button>
      </Dialog.Root>
    </>,
  );
  const focusBehind = () => act(async () => container.querySelector('button')!.focus());
  await focusBehind();
  await expect.poll(() => document.activeElement?.textContent).toBe('Connect');
  await focusBehind();
  await expect.poll(() => document.activeElement).toBe(dialog());
});

test('a dialog that is closing doesn’t take the focus back', async () => {
  let isClosing = true;
  const { container } = await mount(
    <IsClosingContext value={() => isClosing}>
      <textarea />
      <Dialog.Root open aria-label="Settings">
        Language
      </Dialog.Root>
    </IsClosingContext>,
  );
  await expect.poll(() => document.activeElement).toBe(dialog());
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const field = container.querySelector('textarea')!;
  await act(async () => field.focus());
  await vi.advanceTimersByTimeAsync(5000);
  expect(document.activeElement).toBe(field);
  isClosing = false;
  await vi.advanceTimersByTimeAsync(5000);
  expect(document.activeElement).toBe(dialog());
});

test('dialog content with a maximum height scrolls, unless told otherwise', async () => {
  const style = { maxHeight: 200 };
  await mount(
    <Dialog.Root open aria-label="Photos">
      <Dialog.Content style={style}>a</Dialog.Content>
      <Dialog.Content style={style} scrollable={false}>
        b
      </Dialog.Content>
      <Dialog.Content>c</Dialog.Content>
    </Dialog.Root>,
  );
  const scrolling = document.querySelectorAll('.ui-dialog-content--scrollable');
  expect([...scrolling].map((content) => content.textContent)).toEqual(['a']);
});

test('only rows that can be chosen are options', async () => {
  const { container } = await mount(
    <Dialog.List selectable aria-label="Folder">
      <Dialog.ListRow label="Coast" selected onClick={() => {}} />
      <Dialog.ListRow label="Read only" />
    </Dialog.List>,
  );
  const options = [...container.querySelectorAll('[role="listbox"] [role="option"]')];
  expect(options.map((option) => [option.textContent, option.getAttribute('aria-selected')])).toEqual([
    ['Coast', 'true'],
  ]);
});

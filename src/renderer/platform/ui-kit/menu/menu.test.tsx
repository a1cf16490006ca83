import { act, type ReactNode } from 'react';
import { expect, test, vi } from 'vitest';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { createActivationGate } from '../../../../foundation/page/activationGate.ts';
import { Menu } from './Menu.tsx';

const mountMenu = (rows: ReactNode, closeOnSelect?: boolean) =>
  mount(
    <Menu.Root defaultOpen closeOnSelect={closeOnSelect}>
      <Menu.DetachedTrigger>
        <button type="button">Actions</button>
      </Menu.DetachedTrigger>
      <Menu.Content aria-label="Actions">{rows}</Menu.Content>
    </Menu.Root>,
  );

const row = (text: string) =>
  [...document.querySelectorAll<HTMLElement>('[role^="menuitem"]')].find(
    (item) => item.textContent === text,
  )!;
const isOpen = () => document.querySelector('[role="menu"]') !== null;
const click = (text: string) => act(async () => row(text).click());

test.each([
  { from: 'Two', key: 'ArrowDown', to: 'Four' },
  { from: 'Four', key: 'ArrowUp', to: 'Two' },
  { from: 'Four', key: 'ArrowDown', to: 'Four' },
  { from: 'One', key: 'End', to: 'Four' },
  { from: 'Two', key: 'N', ctrlKey: true, to: 'Four' },
  { from: 'Four', key: 'k', ctrlKey: true, to: 'Two' },
  { from: 'Two', key: 'n', ctrlKey: true, altKey: true, to: 'Two' },
])('$key from $from leads to $to, skipping disabled rows', async ({ from, to, ...key }) => {
  await mountMenu(
    <>
      <Menu.Item>One</Menu.Item>
      <Menu.Item>Two</Menu.Item>
      <Menu.Item disabled>Three</Menu.Item>
      <Menu.Item>Four</Menu.Item>
      <Menu.Item disabled>Five</Menu.Item>
    </>,
  );
  await act(async () => row(from).focus());
  await act(
    async () =>
      void row(from).dispatchEvent(new KeyboardEvent('keydown', { ...key, bubbles: true, cancelable: true })),
  );
  expect(document.activeElement?.textContent).toBe(to);
});

test('an item closes the menu, unless it or its action says otherwise', async () => {
  const onHeldSelect = vi.fn();
  await mountMenu(
    <>
      <Menu.Item onSelect={(event) => event.preventDefault()}>Prevented</Menu.Item>
      <Menu.Item closeOnSelect={false}>Staying</Menu.Item>
      <Menu.Item heldReason="Not now" onSelect={onHeldSelect}>
        Held
      </Menu.Item>
      <Menu.Item>Plain</Menu.Item>
    </>,
    true,
  );
  for (const text of ['Prevented', 'Staying', 'Held']) {
    await click(text);
    expect([text, isOpen()]).toEqual([text, true]);
  }
  await click('Plain');
  expect([isOpen(), onHeldSelect.mock.calls]).toEqual([false, []]);
});

test('a refused change leaves the checkbox and the menu as they were', async () => {
  let refuses = true;
  await mountMenu(
    <Menu.CheckboxItem closeOnSelect onChange={(_, change) => refuses && change.cancel()}>
      Mentions
    </Menu.CheckboxItem>,
  );
  await click('Mentions');
  expect([row('Mentions').getAttribute('aria-checked'), isOpen()]).toEqual(['false', true]);
  refuses = false;
  await click('Mentions');
  expect(isOpen()).toBe(false);
});

test('a press that brings the window to the front does nothing else', () => {
  const gate = createActivationGate();
  const stop = gate.watch(document);
  const tell = (target: EventTarget, type: string, timeStamp: number) => {
    const event = new Event(type, { bubbles: true });
    Object.defineProperty(event, 'timeStamp', { value: timeStamp });
    target.dispatchEvent(event);
  };
  vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  tell(window, 'focus', 1000);
  tell(document, 'pointerdown', 1010);
  expect(gate.allows()).toBe(false);
  tell(document, 'pointerdown', 2000);
  expect(gate.allows()).toBe(true);
  stop();
});

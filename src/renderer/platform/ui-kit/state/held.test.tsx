import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { Button } from '../buttons/Button.tsx';
import { Switch } from '../choices/Switch.tsx';
import { ToggleIconButton } from '../buttons/ToggleIconButton.tsx';

test('a held control can be focused, but a click runs only its onHeldClick', async () => {
  const onClick = vi.fn();
  const onHeldClick = vi.fn();
  const held = { heldReason: 'Not for guests', onClick, onHeldClick };
  const { container } = await mount(
    <>
      <Button {...held}>Share</Button>
      <ToggleIconButton {...held} icon="pin" aria-label="Pin" />
      <Switch heldReason="Not for guests" aria-label="Contacts" />
    </>,
  );
  const controls = [...container.querySelectorAll<HTMLElement>('button, [role="switch"]')];
  for (const control of controls) await act(async () => control.click());
  expect([onClick.mock.calls.length, onHeldClick.mock.calls.length]).toEqual([0, 2]);
  expect(container.querySelector('[aria-pressed="true"], [aria-checked="true"]')).toBeNull();
  expect(controls.map((control) => control.tabIndex)).toEqual([0, 0, 0]);
});

test('a control keeps the focus when it becomes held, and works again afterwards', async () => {
  const onClick = vi.fn();
  const view = (heldReason?: string) => (
    <Button heldReason={heldReason} onClick={onClick}>
      Send
    </Button>
  );
  const { container, render } = await mount(view());
  const button = container.querySelector('button')!;
  await act(async () => button.focus());
  await render(view('The voice call goes on'));
  expect([document.activeElement, button.getAttribute('aria-disabled')]).toEqual([button, 'true']);
  await render(view());
  await act(async () => button.click());
  expect([document.activeElement, onClick.mock.calls.length]).toEqual([button, 1]);
});

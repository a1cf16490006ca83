import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { Button } from './Button.tsx';
import { ControlDefaults } from '../state/controlDefaults.tsx';
import { IconButton } from './IconButton.tsx';
import { ToggleIconButton } from './ToggleIconButton.tsx';

const bell = <IconButton icon="bell" aria-label="News" />;
const primary = <IconButton icon="bell" variant="primary" aria-label="News" />;

test.each([
  { asked: 'nothing', view: bell, wanted: ['md', 'ghost', 'container', undefined, false] },
  { asked: 'primary', view: primary, wanted: ['md', 'primary', 'container', 'accent', false] },
  {
    asked: 'a tone of the container',
    view: <ControlDefaults iconButtonTone="danger">{primary}</ControlDefaults>,
    wanted: ['md', 'primary', 'container', 'red', false],
  },
  {
    asked: 'one thing of an inner container, the rest of an outer one',
    view: (
      <ControlDefaults disabled iconButtonSize="lg">
        <ControlDefaults iconButtonSize="sm">{bell}</ControlDefaults>
      </ControlDefaults>
    ),
    wanted: ['sm', 'ghost', 'container', undefined, true],
  },
])('the look of an icon button asked for $asked', async ({ view, wanted }) => {
  const { container } = await mount(view);
  const { dataset, disabled } = container.querySelector('button')!;
  const { size, variant, frame, tone } = dataset;
  expect([size, variant, frame, tone, disabled]).toEqual(wanted);
});

test('an icon button shows a badge of zero, but none for false', async () => {
  const { container, render } = await mount(<IconButton icon="bell" badge={0} />);
  expect(container.textContent).toBe('0');
  await render(<IconButton icon="bell" badge={false} />);
  expect(container.querySelector('.ui-icon-button__badge')).toBeNull();
});

test('a pending button keeps the focus, ignores presses and leaves other keys to the window', async () => {
  const onClick = vi.fn();
  const { container, render } = await mount(<Button onClick={onClick}>Send</Button>);
  const button = container.querySelector('button')!;
  button.focus();
  await render(
    <Button onClick={onClick} isPending>
      Send
    </Button>,
  );
  await act(async () => button.click());
  expect(document.activeElement).toBe(button);
  expect(button.getAttribute('aria-busy')).toBe('true');
  expect(onClick).not.toHaveBeenCalled();
  const isLeft = (key: string) =>
    button.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
  expect(['Enter', ' ', 'Escape', 'k'].filter(isLeft)).toEqual(['Escape', 'k']);
});

test('a toggle swaps its icon, when it has two', async () => {
  const { container, render } = await mount(
    <ToggleIconButton icon="copy" pressedIcon="check" aria-label="Copy" />,
  );
  const button = container.querySelector('button')!;
  const shown = () => container.querySelector('[data-swap-active] svg')?.getAttribute('data-icon-name');
  expect([shown(), button.getAttribute('aria-pressed')]).toEqual(['copy', 'false']);
  await act(async () => button.click());
  expect([shown(), button.getAttribute('aria-pressed'), 'pressed' in button.dataset]).toEqual([
    'check',
    'true',
    false,
  ]);
  await render(<ToggleIconButton icon="copy" aria-label="Copy" />);
  expect(container.querySelectorAll('svg')).toHaveLength(1);
});

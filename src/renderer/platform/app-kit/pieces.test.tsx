import { act, createRef } from 'react';
import { expect, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { IconButton } from '../ui-kit/buttons/IconButton.tsx';
import { KitChip } from './chips/chips.tsx';
import { KitToolbar } from './buttons/KitToolbar.tsx';
import { KitCharacterCount } from './fields/KitCharacterCount.tsx';
import { KitStepDots } from './status/KitStepDots.tsx';
import { KitUnreadBadge } from './status/status.tsx';
import { KitAnimatedText } from './text/KitAnimatedText.tsx';

test('unread counts above 99 are shown as “99+”', async () => {
  const { container } = await mount([99, 100].map((count) => <KitUnreadBadge key={count} count={count} />));
  expect([...container.children].map((badge) => badge.textContent)).toEqual(['99', '99+']);
});

test.each([
  { activeIndex: 0, maxDots: 5, active: 0, count: 5 },
  { activeIndex: 5, maxDots: 5, active: 2, count: 5 },
  { activeIndex: 9, maxDots: 5, active: 4, count: 5 },
  { activeIndex: 3, maxDots: 0, active: 0, count: 1 },
])('the dots around step $activeIndex of 10, $maxDots at most', async ({ active, count, ...steps }) => {
  const { container } = await mount(<KitStepDots count={10} {...steps} />);
  const dots = [...container.querySelectorAll('span')];
  expect([dots.findIndex((dot) => dot.dataset['active'] === ''), dots.length]).toEqual([active, count]);
  expect(container.querySelector('[role="img"]')?.getAttribute('aria-label')).toContain(
    `${steps.activeIndex + 1}`,
  );
});

test('blanks around a description are not counted', async () => {
  const { container } = await mount(
    <KitCharacterCount description="  a b  " maxLength={1200} isTooLong={false} />,
  );
  expect(container.textContent).toBe('3/1,200');
});

test('only changed digits roll, and digits are matched by place from the right', async () => {
  const { container, render } = await mount(<KitAnimatedText value={9} text="9" />);
  const moves = () =>
    [...container.querySelectorAll<HTMLElement>('[data-moves]')].map((glyph) => [
      glyph.dataset['moves'],
      glyph.dataset['glyph'],
    ]);
  const direction = () => container.querySelector<HTMLElement>('[data-direction]')?.dataset['direction'];
  expect(moves()).toEqual([]);
  await render(<KitAnimatedText value={10} text="10" />);
  expect([direction(), moves()]).toEqual([
    'rise',
    [
      ['in', '1'],
      ['out', '9'],
      ['in', '0'],
    ],
  ]);
  await render(<KitAnimatedText value={11} text="11" />);
  expect(moves()).toEqual([
    ['out', '0'],
    ['in', '1'],
  ]);
  await render(<KitAnimatedText value={9} text="9" />);
  expect([direction(), moves()[0]]).toEqual(['drop', ['out', '1']]);
  expect(container.textContent).toBe('9');
});

test('a pending icon button keeps the focus and does nothing', async () => {
  const onClick = vi.fn();
  const { container } = await mount(
    <IconButton icon="phone" aria-label="Call" isPending onClick={onClick} />,
  );
  const button = container.querySelector('button')!;
  button.focus();
  await act(async () => button.click());
  expect([document.activeElement === button, onClick.mock.calls.length]).toEqual([true, 0]);
});

test('Enter and Space press a chip, but not while its remove button has the focus', async () => {
  const [onClick, onRemove] = [vi.fn(), vi.fn()];
  const { container } = await mount(<KitChip label="notes.md" isInteractive {...{ onClick, onRemove }} />);
  const press = (element: Element, key: string) =>
    act(async () =>
      element.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })),
    );
  const chip = container.querySelector('[role="button"]')!;
  await press(chip, 'Enter');
  await press(chip, ' ');
  await press(chip, 'a');
  expect(onClick).toHaveBeenCalledTimes(2);
  await press(chip.querySelector('button')!, 'Enter');
  await act(async () => chip.querySelector('button')!.click());
  expect([onClick.mock.calls.length, onRemove.mock.calls.length]).toEqual([2, 1]);
});

test('a toolbar is one Tab stop, the arrow keys wrap around in it, and its caller gets the keys', async () => {
  const [ref, onKeyDown] = [createRef<HTMLDivElement>(), vi.fn()];
  const buttons = (names: string[]) => (
    <KitToolbar aria-label="Text" {...{ ref, onKeyDown }}>
      {names.map((name) => (
        <button key={name} type="button">
          {name}
        </button>
      ))}
    </KitToolbar>
  );
  const { container, render } = await mount(buttons(['a', 'b', 'c']));
  const stops = () =>
    [...container.querySelectorAll('button')]
      .filter((item) => item.tabIndex === 0)
      .map((item) => item.textContent);
  const press = (key: string) =>
    document.activeElement!.dispatchEvent(
      new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }),
    );
  container.querySelector('button')!.focus();
  await act(async () => press('ArrowLeft'));
  expect([document.activeElement?.textContent, stops()]).toEqual(['c', ['c']]);
  await act(async () => press('ArrowRight'));
  await render(buttons(['b', 'c']));
  expect(stops()).toEqual(['b']);
  expect([onKeyDown.mock.calls.length, ref.current?.role]).toEqual([2, 'toolbar']);
});

test('a vertical toolbar outside the Tab order is navigated with the up and down arrows', async () => {
  const { container } = await mount(
    <KitToolbar aria-label="Text" orientation="vertical" outsideTabOrder>
      <button type="button">a</button>
      <button type="button">b</button>
    </KitToolbar>,
  );
  const buttons = [...container.querySelectorAll('button')];
  buttons[0]!.focus();
  const press = (key: string) =>
    act(async () =>
      document.activeElement!.dispatchEvent(
        new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }),
      ),
    );
  await press('ArrowRight');
  expect(document.activeElement).toBe(buttons[0]);
  await press('ArrowDown');
  expect(document.activeElement).toBe(buttons[1]);
  expect(buttons.map(({ tabIndex }) => tabIndex)).toEqual([-1, -1]);
});

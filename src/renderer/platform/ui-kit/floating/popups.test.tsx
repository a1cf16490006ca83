import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { noteUnusedEscape } from '../../input/unusedEscape.ts';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { closeOnScroll } from './closeOnScroll.ts';
import { Popover } from './Popover.tsx';
import { type Placement, placePopup } from './placement.ts';

const shown = () =>
  [...document.querySelectorAll('.ui-popover')].map((popup) => popup.getAttribute('aria-label'));

const Open = ({ name }: { name: string }) => (
  <Popover.Root defaultOpen>
    <Popover.Content aria-label={name}>
      <input id={name} />
    </Popover.Content>
  </Popover.Root>
);

test('Escape closes the popup opened last, wherever the focus is, even in an editor', async () => {
  const { render } = await mount([<Open key="1" name="first" />]);
  await render([<Open key="1" name="first" />, <Open key="2" name="second" />]);
  document.getElementById('first')!.addEventListener('keydown', (event) => {
    event.preventDefault();
    noteUnusedEscape(event);
  });
  const escape = () => {
    const key = new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true });
    return act(async () => void document.getElementById('first')!.dispatchEvent(key));
  };
  expect(shown()).toEqual(['first', 'second']);
  await escape();
  expect(shown()).toEqual(['first']);
  await escape();
  expect(shown()).toEqual([]);
});

test('a caller can keep a popover from closing', async () => {
  await mount(
    <Popover.Root defaultOpen onOpenChange={(_, change) => change.cancel()}>
      <Popover.Trigger>Options</Popover.Trigger>
      <Popover.Content aria-label="Options">…</Popover.Content>
    </Popover.Root>,
  );
  await act(async () => document.querySelector('button')!.click());
  expect(shown()).toEqual(['Options']);
});

test('outside of a popover its title is a heading like any other', async () => {
  const { container } = await mount(<Popover.Title>Share</Popover.Title>);
  expect(container.querySelector('h2[data-component="popover-title"]')?.textContent).toBe('Share');
});

test('scrolling closes a popup only in the container of its trigger', async () => {
  const { container } = await mount(
    <>
      <ul>
        <li id="trigger" />
      </ul>
      <ol />
      <div />
    </>,
  );
  const close = vi.fn();
  const detach = closeOnScroll(close, 'trigger')(container.querySelector('div'))!;
  const scroll = (selector: string) => container.querySelector(selector)!.dispatchEvent(new Event('scroll'));
  scroll('ol');
  expect(close).not.toHaveBeenCalled();
  scroll('ul');
  detach();
  scroll('ul');
  expect(close).toHaveBeenCalledOnce();
});

test.each<[Placement, string, string]>([
  ['top', 'top', 'center'],
  ['right-start', 'right', 'start'],
  ['inline-end', 'inline-end', 'center'],
  ['inline-end-start', 'inline-end', 'start'],
])('a popup is placed at %s', (placement, side, align) => {
  expect(placePopup({ placement, offset: 0 })).toMatchObject({ side, align });
});

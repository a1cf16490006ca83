import type { ReactNode } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { refuseSecondPresses } from './secondPress.ts';

type Way = 'pointer' | 'Enter' | ' ';

const send = (target: Element, event: Event, atMs: number) => {
  Object.defineProperty(event, 'timeStamp', { value: atMs });
  return target.dispatchEvent(event);
};
const pointer = { bubbles: true, cancelable: true, pointerType: 'mouse' };

/** Presses as a browser does: a disabled control gets only the pointerdown, and a key clicks without a pointer. */
function press(target: HTMLElement, by: Way, atMs: number, repeat = false): void {
  const isDisabled = target.matches(':disabled');
  if (by === 'pointer') {
    send(target, new PointerEvent('pointerdown', pointer), atMs);
    for (const type of isDisabled ? [] : ['mousedown', 'mouseup', 'click'])
      send(target, new MouseEvent(type, { ...pointer, detail: 1 }), atMs);
    return;
  }
  const key = { key: by, bubbles: true, cancelable: true, repeat };
  const begins = send(target, new KeyboardEvent('keydown', key), atMs);
  if (begins && !target.matches('input, textarea')) target.click();
}

const open = async () => {
  onTestFinished(refuseSecondPresses());
  const mounted = await mount(null);
  const pressed: (string | undefined)[] = [];
  const note = ({ target }: Event) => pressed.push((target as HTMLElement).dataset.name);
  mounted.container.addEventListener('click', note);
  return { ...mounted, pressed };
};

const button = (name: string, props = {}) => (
  <button key={name} type="button" data-name={name} aria-label={name} {...props} />
);
const remove = (name: string) => <li key={name}>{button(name, { 'aria-label': 'Remove' })}</li>;
const next = (page: string) => button(page, { 'aria-label': 'Next', 'data-step': '' });
const less = (left: number) => button('less', { 'data-name': left, 'data-step': left > 1 ? '' : undefined });
const pin = (name: string) => button(name, { 'data-toggles': 'pin' });
const field = <textarea key="field" data-name="field" />;

test.each<[string, [atMs: number, there: ReactNode][], string[]]>([
  [
    'doesn’t work on an answer that has just come up',
    [
      [0, button('ask')],
      [1400, button('pay')],
    ],
    ['ask'],
  ],
  [
    'works on what only shows more, but not yet on what that brings',
    [
      [0, button('allow')],
      [700, button('next', { 'data-only-shows': '' })],
      [1600, button('allow next')],
    ],
    ['allow', 'next'],
  ],
  [
    'works on a new button once it can have been read',
    [
      [0, button('ask')],
      [1600, button('pay')],
    ],
    ['ask', 'pay'],
  ],
  [
    'doesn’t work on a new button by hammering on',
    [0, 500, 1000, 1500, 2000].map((atMs) => [atMs, button(atMs ? 'pay' : 'ask')]),
    ['ask'],
  ],
  [
    'works on a new button that has refused one before',
    [
      [0, button('ask')],
      [1400, button('pay')],
      [2100, button('pay')],
    ],
    ['ask', 'pay'],
  ],
  [
    'works on the same control, to take the first one back',
    [
      [0, button('on')],
      [550, button('on')],
    ],
    ['on', 'on'],
  ],
  [
    'works on the list that was chosen from, but not yet on its options',
    [
      [0, button('option', { role: 'option' })],
      [550, button('list', { 'aria-haspopup': 'listbox' })],
      [1100, button('option', { role: 'option' })],
    ],
    ['option', 'list'],
  ],
  [
    'doesn’t work on the menu that led to what was saved',
    [
      [0, button('save')],
      [800, button('new', { 'aria-haspopup': 'menu' })],
    ],
    ['save'],
  ],
  [
    'closes again the pane that the first one has opened',
    [
      [0, button('open', { 'data-toggles': 'pane' })],
      [700, button('close', { 'data-toggles': 'pane' })],
    ],
    ['open', 'close'],
  ],
  [
    'doesn’t work on a row that has moved up',
    [
      [0, [remove('a'), remove('b')]],
      [800, remove('b')],
    ],
    ['a'],
  ],
  [
    'works on each further step, also when drawn anew',
    ['1', '2', '3'].map((page, at) => [at * 200, next(page)]),
    ['1', '2', '3'],
  ],
  [
    'doesn’t work on what takes the place of a step',
    [
      [0, next('1')],
      [800, next('2')],
      [1600, button('card')],
    ],
    ['1', '2'],
  ],
  [
    'doesn’t work on the last piece that is left',
    [4, 3, 2, 1, 1].map((left, at) => [at * 200, less(left)]),
    ['4', '3', '2'],
  ],
])('a second press %s', async (_, presses, expected) => {
  for (const by of ['pointer', 'Enter', ' '] as const) {
    const { container, render, pressed } = await open();
    for (const [atMs, there] of presses) {
      await render(there);
      press(container.querySelector('[data-name]')!, by, 10_000 + atMs);
    }
    expect([by, ...pressed]).toEqual([by, ...expected]);
  }
});

test.each<[string, ReactNode[], string[]]>([
  ['folds once', [button('fold'), button('fold'), button('fold')], ['fold']],
  ['pins once, also among rows', [pin('a'), pin('a'), pin('b')], ['a']],
  ['opens a question without answering it', [button('ask'), button('answer')], ['ask']],
  ['opens a field, and selects a word there', [button('name'), field, field], ['name', 'field', 'field']],
  ['presses what was disabled at first', [button('save', { disabled: true }), button('save')], ['save']],
])('a double click %s', async (_, views, expected) => {
  const { container, render, pressed } = await open();
  for (const [index, view] of views.entries()) {
    await render(view);
    press(container.querySelector('[data-name]')!, 'pointer', 10_000 + index * 200);
  }
  expect(pressed).toEqual(expected);
});

test.each<[Way, string[]]>([
  ['pointer', ['1', '3']],
  ['Enter', ['1', '2', '3']],
])('in a wizard, a double click turns one page, and each key press turns one: %s', async (by, expected) => {
  const { container, render, pressed } = await open();
  for (const [index, page] of ['1', '2', '3'].entries()) {
    await render(<section key={page}>{next(page)}</section>);
    press(container.querySelector('button')!, by, 10_000 + (index === 2 ? 1000 : index * 200));
  }
  expect(pressed).toEqual(expected);
});

test.each<[string, Way, Event | null, boolean]>([
  ['the wheel', 'pointer', new Event('wheel'), true],
  ['a finger that scrolls', 'pointer', new PointerEvent('pointercancel'), true],
  ['another key', 'Enter', new KeyboardEvent('keydown', { key: 'Tab' }), true],
  ['a modifier alone', 'Enter', new KeyboardEvent('keydown', { key: 'Shift', shiftKey: true }), false],
  ['a key that nobody has pressed', 'Enter', new Event('keydown'), false],
  ['a press elsewhere', 'Enter', new PointerEvent('pointerdown'), true],
  ['a look at another program', ' ', new Event('blur'), true],
  ['a moved pointer', 'pointer', new PointerEvent('pointerover', { ...pointer, screenX: 9 }), true],
  ['nothing', 'pointer', null, false],
])('a press after %s in between counts for what has come up: $3', async (_, by, between, isMeant) => {
  const { container, render, pressed } = await open();
  await render(button('ask'));
  press(container.querySelector('button')!, by, 10_000);
  if (between) window.dispatchEvent(between);
  await render(button('pay'));
  press(container.querySelector('button')!, by, 10_800);
  expect(pressed).toEqual(isMeant ? ['ask', 'pay'] : ['ask']);
});

test.each<[Way, Event]>([
  ['pointer', new PointerEvent('pointerover', pointer)],
  ['Enter', new FocusEvent('focusin', { bubbles: true })],
])('what comes up late takes no press by %s until it can have been read', async (by, comes) => {
  const { container, render, pressed } = await open();
  await render(button('ask'));
  press(container.querySelector('button')!, by, 10_000);
  await render(button('pay'));
  send(container.querySelector('button')!, comes, 13_000);
  press(container.querySelector('button')!, by, 13_400);
  expect(pressed).toEqual(['ask']);
  press(container.querySelector('button')!, by, 14_600);
  expect(pressed).toEqual(['ask', 'pay']);
});

test.each([
  ['does nothing in a field to which the first has led', 'button', '', false, 0],
  ['goes on in the same field', 'textarea', '', false, 2],
  ['goes on there while it is held', 'textarea', '', true, 2],
  ['begins a line below the title', 'input', '', false, 1],
  ['sends what was typed since', 'button', 'input', false, 1],
  ['does nothing elsewhere while it is held', 'button', '', true, 0],
])('one more Enter %s', async (_, first, between, isHeld, expected) => {
  const { container, render } = await open();
  const onSend = vi.fn();
  await render([button('a'), <input key="title" />, <textarea key="text" onKeyDown={onSend} />]);
  const text = container.querySelector('textarea')!;
  press(container.querySelector(first)!, 'Enter', 10_000);
  if (between) text.dispatchEvent(new Event(between, { bubbles: true }));
  press(text, 'Enter', 10_800, isHeld);
  expect(onSend).toHaveBeenCalledTimes(expected);
});

test.each<Way>(['pointer', 'Enter', ' '])(
  'a closed element that is still fading out ignores a press by %j',
  async (by) => {
    const { container, render, pressed } = await open();
    await render(<div data-closed="">{button('pay')}</div>);
    press(container.querySelector('button')!, by, 10_000);
    expect(pressed).toEqual([]);
  },
);

test('a held key presses a button once', async () => {
  const { container, render, pressed } = await open();
  await render(button('on'));
  for (const at of [0, 1, 2]) press(container.querySelector('button')!, 'Enter', 10_000 + at * 500, at > 0);
  expect(pressed).toEqual(['on']);
});

test.each([
  ['leaves the focus where the first one has put it', <button key="bold" type="button" />, true],
  ['takes hold of a slider again', <input key="slider" type="range" />, false],
])('the second press of a double click %s', async (_, control, isKept) => {
  const { container, render } = await open();
  await render(control);
  const begins = [1, 2].map((detail) => {
    const event = (type: string) => new MouseEvent(type, { bubbles: true, cancelable: true, detail });
    const begin = event('mousedown');
    for (const one of [new PointerEvent('pointerdown', pointer), begin, event('click')])
      container.firstElementChild!.dispatchEvent(one);
    return begin.defaultPrevented;
  });
  expect(begins).toEqual([false, isKept]);
});

test('further quick presses beside something just opened don’t close it', async () => {
  const { container, render } = await open();
  const close = vi.fn();
  await render(button('open'));
  press(container.querySelector('button')!, 'pointer', 10_000);
  await render(<div onPointerDown={close} />);
  for (const atMs of [10_200, 11_000, 11_400]) press(container.querySelector('div')!, 'pointer', atMs);
  expect(close).not.toHaveBeenCalled();
  press(container.querySelector('div')!, 'pointer', 12_100);
  expect(close).toHaveBeenCalledOnce();
});

test('a row that was just pressed can be dragged at once', async () => {
  const { container, render, pressed } = await open();
  const take = vi.fn();
  await render(button('row', { onPointerDown: take }));
  for (const atMs of [10_000, 10_300]) press(container.querySelector('button')!, 'pointer', atMs);
  expect([take.mock.calls.length, pressed]).toEqual([2, ['row']]);
});

test('a double click still counts as one if the window moves under the pointer', async () => {
  const { container, render, pressed } = await open();
  await render(button('fold'));
  // The window has grown to the left, which makes browsers restart their click count.
  for (const clientX of [28, 368]) {
    const at = { ...pointer, screenX: 1548, clientX, detail: 1 };
    container.querySelector('button')!.dispatchEvent(new PointerEvent('pointerdown', at));
    container.querySelector('button')!.dispatchEvent(new MouseEvent('click', at));
  }
  expect(pressed).toEqual(['fold']);
});

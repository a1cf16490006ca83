import type { ReactNode } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { answerSeriesOnce } from './pressSeries.ts';

const remove = (name: string) => (
  <li key={name}>
    <button type="button" aria-label="Remove" data-name={name} />
  </li>
);
const next = (page: string) => (
  <button key={page} type="button" aria-label="Next" data-step data-name={page} />
);
const less = (left: number) => (
  <button key="less" type="button" data-step={left > 1 ? '' : undefined} data-name={left} />
);
const fold = <button type="button" data-name="fold" />;

test.each<[string, ReactNode[], string[]]>([
  [
    'whose row goes gives the next row nothing',
    [[remove('a'), remove('b')], remove('b'), remove('b')],
    ['a'],
  ],
  ['that folds something folds it once', [fold, fold, fold], ['fold']],
  [
    'that steps on counts each time, also when drawn anew',
    [next('1'), next('2'), next('3')],
    ['1', '2', '3'],
  ],
  [
    'that steps until it is gone opens nothing in its place',
    [next('1'), next('2'), next('3'), <a key="card" href="https://garden.test" data-name="card" />],
    ['1', '2', '3'],
  ],
  ['that steps down to the last piece leaves that one', [4, 3, 2, 1, 1].map(less), ['4', '3', '2']],
  [
    'that asks back takes no answer',
    [
      <button key="ask" type="button" aria-label="Delete" data-name="ask" />,
      <button key="answer" type="button" aria-label="Delete for good" data-name="answer" />,
    ],
    ['ask'],
  ],
  [
    'that makes place for a field lets a word be chosen there',
    [
      <button key="name" type="button" data-name="name" />,
      <input key="field" data-name="field" />,
      <input key="field" data-name="field" />,
    ],
    ['name', 'field', 'field'],
  ],
  [
    'that was disabled at first is pressed as soon as it can be',
    [
      <button key="save" type="button" disabled data-name="save" />,
      <button key="save" type="button" data-name="save" />,
    ],
    ['save'],
  ],
])('a series of presses on a control %s', async (_, views, expected) => {
  onTestFinished(answerSeriesOnce());
  const onPress = vi.fn();
  const { container, render } = await mount(null);
  container.addEventListener('click', ({ target }) => onPress((target as HTMLElement).dataset.name));
  const press = (target: Element, detail: number) => {
    const isDisabled = target.matches(':disabled');
    for (const type of isDisabled ? ['pointerdown'] : ['pointerdown', 'mousedown', 'mouseup', 'click'])
      target.dispatchEvent(
        new MouseEvent(type, { bubbles: true, detail: type === 'pointerdown' ? 0 : detail }),
      );
  };
  // An earlier press elsewhere has no part in it.
  press(document.body.appendChild(document.createElement('a')), 1);
  for (const [index, view] of views.entries()) {
    await render(view);
    // After three, browsers begin anew.
    press(container.querySelector('[data-name]')!, (index % 3) + 1);
  }
  expect(onPress.mock.calls.flat()).toEqual(expected);
});

test.each([
  ['leaves the focus where the first one has put it', <button key="bold" type="button" />, true],
  ['chooses a word of a link', <a key="link" href="https://garden.test" />, false],
  ['takes hold of a slider again', <input key="slider" type="range" />, false],
])('the second press %s', async (_, control, isKept) => {
  onTestFinished(answerSeriesOnce());
  const { container } = await mount(control);
  const begins = [1, 2].map((detail) => {
    const press = (type: string) =>
      new MouseEvent(type, { bubbles: true, cancelable: true, detail: type === 'pointerdown' ? 0 : detail });
    const begin = press('mousedown');
    for (const event of [press('pointerdown'), begin, press('click')])
      container.firstElementChild!.dispatchEvent(event);
    return begin.defaultPrevented;
  });
  expect(begins).toEqual([false, isKept]);
});

test('what the first press has opened isn’t closed by the next ones, which begin beside it', async () => {
  onTestFinished(answerSeriesOnce());
  const { container, render } = await mount(<button type="button" />);
  const close = vi.fn();
  const begin = () =>
    container.firstElementChild!.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  begin();
  await render(<div onPointerDown={close} />);
  begin();
  begin();
  expect(close).not.toHaveBeenCalled();
  begin();
  expect(close).toHaveBeenCalledOnce();
});

test('a window that moves under the hand ends no series', async () => {
  onTestFinished(answerSeriesOnce());
  const onPress = vi.fn();
  const { container } = await mount(<button type="button" onClick={onPress} />);
  // The window has grown towards the left, where the browser begins to count anew.
  for (const { clientX, detail } of [
    { clientX: 28, detail: 1 },
    { clientX: 368, detail: 1 },
    { clientX: 368, detail: 2 },
  ]) {
    const press = { bubbles: true, screenX: 1548, clientX };
    container.firstElementChild!.dispatchEvent(new PointerEvent('pointerdown', press));
    container.firstElementChild!.dispatchEvent(new MouseEvent('click', { ...press, detail }));
  }
  expect(onPress).toHaveBeenCalledOnce();
});

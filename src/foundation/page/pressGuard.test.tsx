import { act } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { mount } from './testing/mount.ts';
import { usePressGuard } from './pressGuard.ts';

const byPointer = 1;
const byKeyboard = 0;
const drawn = { price: 33 };
const redrawn = { price: 33 };
const dearer = { price: 3300 };

test.each([
  ['a pointer on a new button', { afterMs: 0, next: drawn, waitMs: 490, clicks: byPointer }, false],
  [
    'a pointer on a button that has stood still',
    { afterMs: 0, next: drawn, waitMs: 510, clicks: byPointer },
    true,
  ],
  ['the keyboard on a new button', { afterMs: 0, next: drawn, waitMs: 0, clicks: byKeyboard }, true],
  ['a pointer on a new price', { afterMs: 600, next: dearer, waitMs: 490, clicks: byPointer }, false],
  ['the keyboard on a new price', { afterMs: 600, next: dearer, waitMs: 490, clicks: byKeyboard }, false],
  [
    'the keyboard on a price that was read',
    { afterMs: 600, next: dearer, waitMs: 510, clicks: byKeyboard },
    true,
  ],
  ['a pointer on a price drawn again', { afterMs: 600, next: redrawn, waitMs: 0, clicks: byPointer }, true],
])('a press by %s counts: $2', async (_, { afterMs, next, waitMs, clicks }, counts) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const pay = vi.fn();
  function Pay({ about }: { about: unknown }) {
    const { ref, accepts } = usePressGuard({ about });
    return <button ref={ref} type="button" onClick={(event) => accepts(event) && pay()} />;
  }
  const { container, render } = await mount(<Pay about={drawn} />);
  vi.advanceTimersByTime(afterMs);
  await render(<Pay about={next} />);
  vi.advanceTimersByTime(waitMs);
  const press = new MouseEvent('click', { bubbles: true, detail: clicks });
  await act(async () => container.querySelector('button')!.dispatchEvent(press));
  expect(pay).toHaveBeenCalledTimes(counts ? 1 : 0);
});

/** Mounts a button that pays. The test moves the clock. */
async function mountPay() {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const pay = vi.fn();
  function Pay() {
    const { ref, accepts } = usePressGuard({ about: drawn });
    return <button ref={ref} type="button" onClick={(event) => accepts(event) && pay()} />;
  }
  const { container } = await mount(<Pay />);
  const button = container.querySelector('button')!;
  return { pay, container, button };
}

test('a moving button takes a press only after half a second under the pointer', async () => {
  const { pay, button } = await mountPay();
  const pressAfter = async (restMs: number) => {
    button.dispatchEvent(new PointerEvent('pointerenter'));
    vi.advanceTimersByTime(restMs);
    button.getBoundingClientRect = () => new DOMRect(0, 100 + restMs, 80, 30);
    await act(async () =>
      button.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: byPointer })),
    );
    button.dispatchEvent(new PointerEvent('pointerleave'));
    return pay.mock.calls.length;
  };
  expect([await pressAfter(490), await pressAfter(510), await pressAfter(0)]).toEqual([0, 1, 1]);
});

test('a button that slid in with its sheet takes a press half a second after it stops', async () => {
  const { pay, container, button } = await mountPay();
  const press = () =>
    act(async () => button.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: byPointer })));
  vi.advanceTimersByTime(200);
  button.getBoundingClientRect = () => new DOMRect(0, 700, 80, 30);
  container.dispatchEvent(new Event('transitionend', { bubbles: true }));
  vi.advanceTimersByTime(490);
  expect(button.matches('[data-settling]')).toBe(true);
  vi.advanceTimersByTime(20);
  await press();
  expect(pay).toHaveBeenCalledOnce();
});

test('a press meant for a closed dialog doesn’t count on the button below, unless the mouse has moved', async () => {
  const { pay, button } = await mountPay();
  vi.advanceTimersByTime(600);
  const pressAfter = async (...types: string[]) => {
    for (const type of types) {
      const event = new PointerEvent(type, { pointerType: 'mouse' });
      Object.defineProperty(event, 'timeStamp', { value: 1 });
      button.dispatchEvent(event);
    }
    await act(async () =>
      button.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: byPointer })),
    );
    return pay.mock.calls.length;
  };
  expect([await pressAfter('pointerenter'), await pressAfter('pointerenter', 'pointermove')]).toEqual([0, 1]);
});

test('after scrolling, a button in the list takes a press at once, but one that pays doesn’t', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const taken: string[] = [];
  function Press({ name, isListed }: { name: string; isListed?: boolean }) {
    const { ref, accepts } = usePressGuard({ about: name, isListed });
    return <button ref={ref} type="button" onClick={(event) => accepts(event) && taken.push(name)} />;
  }
  const { container } = await mount(
    <>
      <Press name="archive" isListed />
      <Press name="pay" />
    </>,
  );
  vi.advanceTimersByTime(600);
  const pressBoth = (y: number) =>
    act(async () => {
      for (const button of container.querySelectorAll('button')) {
        button.getBoundingClientRect = () => new DOMRect(0, y, 80, 30);
        button.dispatchEvent(new PointerEvent('pointerenter'));
        button.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
        button.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: byPointer }));
      }
    });
  await pressBoth(100);
  expect(taken).toEqual([]);
  vi.advanceTimersByTime(600);
  container.dispatchEvent(new WheelEvent('wheel', { bubbles: true }));
  await pressBoth(200);
  expect(taken).toEqual(['archive']);
  // That press removed its row, so the next one moved up without scrolling.
  await pressBoth(160);
  expect(taken).toEqual(['archive']);
});

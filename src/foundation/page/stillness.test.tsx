import { act } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { mount } from './testing/mount.ts';
import { useStillness } from './stillness.ts';

const byPointer = 1;
const byKeyboard = 0;
const drawn = { price: 33 };
const redrawn = { price: 33 };
const dearer = { price: 3300 };

test.each([
  ['a pointer on a new button', { afterMs: 0, next: drawn, waitMs: 490, clicks: byPointer }, false],
  [
    'a pointer on one that has stood still',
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
  ['a pointer on the same, told again', { afterMs: 600, next: redrawn, waitMs: 0, clicks: byPointer }, true],
])('%s', async (_, { afterMs, next, waitMs, clicks }, counts) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const [pay, keepInPlace] = [vi.fn(), vi.fn()];
  function Pay({ about }: { about: unknown }) {
    const { ref, accepts } = useStillness({ about, keepInPlace });
    return <button ref={ref} type="button" onClick={(event) => accepts(event) && pay()} />;
  }
  const { container, render } = await mount(<Pay about={drawn} />);
  vi.advanceTimersByTime(afterMs);
  await render(<Pay about={next} />);
  vi.advanceTimersByTime(waitMs);
  const press = new MouseEvent('click', { bubbles: true, detail: clicks });
  await act(async () => container.querySelector('button')!.dispatchEvent(press));
  expect([pay.mock.calls.length, keepInPlace.mock.calls.length]).toEqual(counts ? [1, 0] : [0, 1]);
});

test('a press that misses a moving button keeps its card in place, and one on a resting card doesn’t', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const keepInPlace = vi.fn();
  function Card() {
    const { ref } = useStillness({ about: drawn, keepInPlace });
    return (
      <div className="tamb-row">
        <p />
        <button ref={ref} type="button" />
      </div>
    );
  }
  const { container } = await mount(<Card />);
  const pressBeside = () =>
    container.querySelector('p')!.dispatchEvent(new MouseEvent('pointerdown', { bubbles: true }));
  pressBeside();
  expect(keepInPlace).toHaveBeenCalledOnce();
  vi.advanceTimersByTime(510);
  pressBeside();
  expect(keepInPlace).toHaveBeenCalledOnce();
});

/** A button that pays, while the test moves the clock. */
async function mountPay() {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const pay = vi.fn();
  function Pay() {
    const { ref, accepts } = useStillness({ about: drawn });
    return <button ref={ref} type="button" onClick={(event) => accepts(event) && pay()} />;
  }
  const { container } = await mount(<Pay />);
  const button = container.querySelector('button')!;
  return { pay, container, button };
}

test('a press counts on a button that moves along below a pointer, but not on one that has just slid there', async () => {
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

test('a button that has slid in with its sheet takes a press half a second after it stands', async () => {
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

test('no press counts that was meant for what lay over the button', async () => {
  const { pay, container, button } = await mountPay();
  const isTaken = async (clicks: number) => {
    pay.mockClear();
    await act(async () => button.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: clicks })));
    return pay.mock.calls.length > 0;
  };
  container.inert = true;
  await vi.advanceTimersByTimeAsync(600);
  container.inert = false;
  await vi.advanceTimersByTimeAsync(10);
  expect(await isTaken(1), 'below a dialog').toBe(false);
  await vi.advanceTimersByTimeAsync(600);
  expect(await isTaken(3), 'in a series that began elsewhere').toBe(false);
  expect([await isTaken(1), await isTaken(2)], 'in one that began here').toEqual([true, true]);
  // A toast has gone below a mouse that lies still.
  button.dispatchEvent(new PointerEvent('pointerenter', { pointerType: 'mouse' }));
  expect(await isTaken(1), 'below a toast').toBe(false);
  expect(button.matches('[data-settling]')).toBe(true);
  await vi.advanceTimersByTimeAsync(510);
  expect(button.matches('[data-settling]')).toBe(false);
  expect(await isTaken(1), 'once it was seen').toBe(true);
});

test.each([
  ['behind it', { pressAtMs: 1100, mouseAtMs: 1020 }],
  ['long after it, on a busy page', { pressAtMs: 1120, mouseAtMs: 1240 }],
])('a pen’s press counts at once, though the browser lets a mouse enter %s', async (_, times) => {
  const { pay, button } = await mountPay();
  vi.advanceTimersByTime(600);
  const events: [type: string, pointerType: string, timeStamp: number][] = [
    ['pointerenter', 'pen', 1000],
    ['pointermove', 'pen', 1000],
    ['pointerdown', 'pen', times.pressAtMs],
    ['pointerenter', 'mouse', times.mouseAtMs],
  ];
  for (const [type, pointerType, timeStamp] of events.toSorted((one, other) => one[2] - other[2]))
    button.dispatchEvent(
      Object.defineProperty(new PointerEvent(type, { pointerType }), 'timeStamp', { value: timeStamp }),
    );
  await act(async () => button.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: byPointer })));
  expect(pay).toHaveBeenCalledOnce();
});

test('whoever scrolls through a list can press at once what comes, but not what pays', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const taken: string[] = [];
  function Press({ name, isListed }: { name: string; isListed?: boolean }) {
    const { ref, accepts } = useStillness({ about: name, isListed });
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
  // The row before has gone by that press.
  await pressBoth(160);
  expect(taken).toEqual(['archive']);
  // Such buttons often show only while the mouse is on their row, and so come to it as it arrives.
  vi.advanceTimersByTime(600);
  container.dispatchEvent(new PointerEvent('pointermove'));
  await pressBoth(160);
  expect(taken).toEqual(['archive', 'archive']);
});

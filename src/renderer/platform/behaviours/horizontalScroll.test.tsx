import { expect, onTestFinished, test, vi } from 'vitest';
import { attachHorizontalWheelScroll } from './horizontalScroll.ts';

/** A box with more content than room, as a browser would lay it out. */
function scroller(parent: Element) {
  const element = parent.appendChild(document.createElement('div'));
  onTestFinished(() => element.remove());
  let position = 0;
  Object.defineProperties(element, {
    clientWidth: { value: 100 },
    scrollWidth: { value: 300 },
    scrollLeft: {
      get: () => position,
      set(next: number) {
        position = Math.max(0, Math.min(200, next));
      },
    },
  });
  return element;
}

test('a strip scrolls with the wheel until its end, unless a scroller inside it can scroll', () => {
  const strip = scroller(document.body);
  const inner = scroller(strip);
  onTestFinished(attachHorizontalWheelScroll(strip));
  const turn = (target: Element, deltaY: number) => {
    const event = new WheelEvent('wheel', { deltaY, bubbles: true, cancelable: true });
    target.dispatchEvent(event);
    return [strip.scrollLeft, event.defaultPrevented];
  };
  expect(turn(inner, 150)).toEqual([150, true]);
  expect(turn(strip, 150)).toEqual([200, true]);
  expect(turn(strip, 150)).toEqual([200, false]);
  inner.style.overflowX = 'auto';
  expect(turn(inner, -50)).toEqual([150, true]);
  inner.scrollLeft = 10;
  expect(turn(inner, -50)).toEqual([150, false]);
});

test('a press that hardly moves is a click; a drag scrolls and clicks nothing', () => {
  const strip = scroller(document.body);
  const selected = document.body.appendChild(document.createElement('p'));
  selected.textContent = 'selected elsewhere';
  document.getSelection()?.selectAllChildren(selected);
  onTestFinished(() => selected.remove());
  const item = strip.appendChild(document.createElement('button'));
  const onClick = vi.fn();
  item.addEventListener('click', onClick);
  onTestFinished(attachHorizontalWheelScroll(strip));
  const dragBy = (travelPx: number) => {
    const fire = (type: string, clientX: number, buttons: number) =>
      item.dispatchEvent(
        new PointerEvent(type, { bubbles: true, pointerId: 1, isPrimary: true, clientX, buttons }),
      );
    fire('pointerdown', 100, 1);
    // Otherwise, a link would be dragged along.
    expect(item.dispatchEvent(new Event('dragstart', { bubbles: true, cancelable: true }))).toBe(false);
    fire('pointermove', 100 + travelPx, 1);
    fire('pointerup', 100 + travelPx, 0);
    item.click();
    fire('pointermove', 0, 1);
    return [strip.scrollLeft, onClick.mock.calls.length];
  };
  expect(dragBy(-4)).toEqual([0, 1]);
  expect(dragBy(-60)).toEqual([60, 1]);
});

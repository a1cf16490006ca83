import { expect, onTestFinished, test, vi } from 'vitest';
import { ScrollAreaController, type ScrollAreaControllerOptions } from './controller.ts';
import { applyFadeMask } from './fadeMask.ts';

/** A viewport of 100 px over content of a given length, with its scrollbar as long as the viewport. */
function scrollArea(contentPx: number, options: Partial<ScrollAreaControllerOptions> = {}) {
  const [viewport, content, scrollbar, thumb] = Array.from({ length: 4 }, () =>
    document.createElement('div'),
  );
  const sizes = { clientWidth: 100, clientHeight: 100, scrollWidth: contentPx, scrollHeight: contentPx };
  for (const element of [viewport!, scrollbar!]) {
    for (const [name, value] of Object.entries(sizes)) Object.defineProperty(element, name, { value });
  }
  scrollbar!.append(thumb!);
  document.body.append(viewport!, scrollbar!);
  const parts = { viewport: viewport!, content: content!, scrollbar: scrollbar!, thumb: thumb! };
  const controller = new ScrollAreaController({ ...parts, direction: 'vertical', ...options });
  controller.attach();
  onTestFinished(() => {
    controller.detach();
    viewport!.remove();
    scrollbar!.remove();
  });
  return { ...parts, controller };
}

test('content that fits has nothing to scroll and says so once', () => {
  const onScrollableChange = vi.fn();
  const onFadeEdgesChange = vi.fn();
  const { controller, scrollbar } = scrollArea(100, { onScrollableChange, onFadeEdgesChange });
  controller.applyThumbStyle();
  expect([scrollbar.dataset['scrollable'], onScrollableChange.mock.calls]).toEqual(['false', [[false]]]);
  expect(onFadeEdgesChange).not.toHaveBeenCalled();
});

test('an edge fades once more than a few pixels are hidden beyond it', () => {
  const onFadeEdgesChange = vi.fn();
  const { controller, viewport } = scrollArea(300, { onFadeEdgesChange });
  for (const offsetPx of [4, 6, 196]) {
    viewport.scrollTop = offsetPx;
    controller.applyFadeEdges();
  }
  expect(onFadeEdgesChange.mock.calls).toEqual([
    [false, true],
    [true, true],
    [true, false],
  ]);
});

test('a wheel gesture keeps the axis that it began with until it rests', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { scrollbar, viewport } = scrollArea(300, { direction: 'horizontal' });
  const turn = (deltaX: number, deltaY: number) =>
    scrollbar.dispatchEvent(new WheelEvent('wheel', { deltaX, deltaY, bubbles: true, cancelable: true }));
  expect([turn(1, 9), turn(50, 2), viewport.scrollLeft]).toEqual([true, true, 0]);
  vi.advanceTimersByTime(ScrollAreaController.WHEEL_GESTURE_RESET_MS);
  expect([turn(50, 2), viewport.scrollLeft]).toEqual([false, 50]);
  expect([turn(500, 2), viewport.scrollLeft]).toEqual([false, 200]);
});

test('detaching a scroll area during a drag releases its thumb', () => {
  const { controller, thumb, viewport } = scrollArea(300);
  const held = new Set<number>();
  thumb.setPointerCapture = (id) => void held.add(id);
  thumb.hasPointerCapture = (id) => held.has(id);
  thumb.releasePointerCapture = (id) => void held.delete(id);
  const point = (type: string, clientY: number) =>
    thumb.dispatchEvent(new PointerEvent(type, { clientY, pointerId: 7, button: 0, bubbles: true }));
  point('pointerdown', 10);
  point('pointermove', 20);
  expect(viewport.scrollTop).toBeCloseTo(30, 0);
  controller.detach();
  point('pointermove', 60);
  expect([viewport.scrollTop < 31, held.size, thumb.className]).toEqual([true, 0, '']);
});

test.each([
  [{ bottom: true }, { block: true }, 1, ''],
  [{ top: true, start: true, end: true }, { block: true, inline: true }, 2, 'intersect'],
  [{}, { block: true, inline: true }, 0, ''],
])('edges %o on %o take %i gradients', (edges, axes, gradients, composite) => {
  const element = document.createElement('div');
  const set = new Map<string, string>();
  vi.spyOn(element.style, 'setProperty').mockImplementation((name, value) => void set.set(name, value ?? ''));
  applyFadeMask(element, edges, axes);
  expect(set.get('mask-image')?.match(/linear-gradient/g)?.length ?? 0).toBe(gradients);
  expect(set.get('mask-composite') ?? '').toBe(composite);
});

import { expect, onTestFinished, test, vi } from 'vitest';
import { positionAnchoredPopup } from './anchoredPopup.ts';
import { listHeightProperty, positionRectAnchoredList } from './floatingList.ts';

/** An element whose position the test sets. */
function box(
  rect: { top: number; height: number; left?: number; width?: number },
  parent: Element = document.body,
) {
  const element = parent.appendChild(document.createElement('div'));
  onTestFinished(() => element.remove());
  const place = { left: 0, width: 100, ...rect };
  element.getBoundingClientRect = () => new DOMRect(place.left, place.top, place.width, place.height);
  for (const [name, key] of [
    ['Width', 'width'],
    ['Height', 'height'],
  ] as const)
    for (const prefix of ['offset', 'client'])
      Object.defineProperty(element, prefix + name, { get: () => place[key] });
  return { element, place };
}

function windowOf(height: number) {
  const page = document.documentElement;
  vi.spyOn(page, 'clientWidth', 'get').mockReturnValue(800);
  vi.spyOn(page, 'clientHeight', 'get').mockReturnValue(height);
}

test('a popup hides while its anchor is under the toolbar, also when a transform moves it there', async () => {
  windowOf(600);
  const scroller = box({ top: 0, height: 600, width: 800 });
  const layer = box({ top: 0, height: 600, width: 800 }, scroller.element);
  const anchor = box({ top: 100.4, height: 20 }, layer.element);
  const popup = box({ top: 0, height: 30 }, layer.element);
  const onVisibilityChange = vi.fn();
  const stop = positionAnchoredPopup(popup.element, anchor.element, {
    side: 'bottom-start',
    gapPx: 6,
    strategy: 'fixed',
    obscuredTopPx: 40,
    obscuredWithin: scroller.element,
    movesWithin: layer.element,
    onVisibilityChange,
  });
  onTestFinished(stop);
  await vi.waitFor(() => expect(onVisibilityChange).toHaveBeenLastCalledWith(true));
  expect(popup.element.style.top).toBe('126px');

  anchor.place.top = 10;
  layer.element.style.transform = 'translateY(-90px)';
  await vi.waitFor(() => expect(onVisibilityChange).toHaveBeenLastCalledWith(false));
  expect(popup.element.style.visibility).toBe('hidden');
});

test.each([
  ['the room below', 200, '72px'],
  ['no more than it wants', 800, '300px'],
  ['nothing where there is no room', 12, '0px'],
])('a list takes %s', async (_, height, want) => {
  windowOf(height);
  const list = box({ top: 0, height: 0 });
  const { reposition, destroy } = positionRectAnchoredList(list.element, { maxHeightPx: 300, offset: 0 });
  onTestFinished(destroy);
  reposition(new DOMRect(0, 100, 0, 20));
  await vi.waitFor(() => expect(list.element.style.getPropertyValue(listHeightProperty)).toBe(want));
});

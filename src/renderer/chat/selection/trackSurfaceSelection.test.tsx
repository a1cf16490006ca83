import { expect, test, vi } from 'vitest';
import { trackSurfaceSelection } from './trackSurfaceSelection.ts';

test('a selection shows on release, stays dismissed until it changes, and goes with its text', async () => {
  document.body.innerHTML = '<div data-tamb-selection-surface="a"><p>quoted words</p></div><p>outside</p>';
  const [inside, outside] = document.querySelectorAll('p');
  let shown: string | undefined;
  const tracker = trackSurfaceSelection(
    document,
    (next) => (shown = next?.range.toString()),
    () => true,
  );
  const select = (paragraph: Element, length: number) => {
    document.getSelection()?.setBaseAndExtent(paragraph.firstChild!, 0, paragraph.firstChild!, length);
    document.dispatchEvent(new Event('selectionchange'));
    return shown;
  };
  const pointer = (type: string) => {
    inside!.dispatchEvent(
      new PointerEvent(type, { button: 0, isPrimary: true, pointerId: 1, bubbles: true }),
    );
    return shown;
  };

  expect([pointer('pointerdown'), select(inside!, 6), pointer('pointerup')]).toEqual([
    undefined,
    undefined,
    'quoted',
  ]);
  expect([pointer('pointerdown'), pointer('pointerup'), select(inside!, 6)]).toEqual([
    undefined,
    undefined,
    undefined,
  ]);
  expect([select(outside!, 3), select(inside!, 5)]).toEqual([undefined, 'quote']);
  inside!.remove();
  await vi.waitUntil(() => shown === undefined);
  tracker.stop();
  document.body.replaceChildren();
});

test('three clicks select a paragraph up to its last word, and nothing below it', () => {
  document.body.innerHTML = '<div data-tamb-selection-surface="a"><p>quoted words</p></div><p>5:09 PM</p>';
  const [inside, outside] = document.querySelectorAll('p');
  const tracker = trackSurfaceSelection(document, vi.fn(), () => true);
  document.getSelection()?.setBaseAndExtent(inside!.firstChild!, 0, outside!, 0);
  inside!.dispatchEvent(new MouseEvent('click', { detail: 3, bubbles: true }));
  const { endContainer, endOffset } = document.getSelection()!.getRangeAt(0);
  expect([endContainer, endOffset]).toEqual([inside!.firstChild, 12]);
  tracker.stop();
  document.body.replaceChildren();
});

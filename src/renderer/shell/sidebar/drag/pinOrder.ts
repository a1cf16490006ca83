import type { Point } from '../../../platform/ui-kit/menu/contextMenuAnchor.ts';

export type Rect = Pick<DOMRect, 'left' | 'top' | 'right' | 'bottom' | 'width' | 'height'>;

export interface PinSlotRect {
  id: string;
  rect: Rect;
}

export interface InsertionPoint {
  id: string;
  side: 'before' | 'after';
}

/** Where a Bot lands among tiles that stand in lines. `direction` is -1 for lines that read from the right. */
export function pinInsertionPoint(
  slots: readonly PinSlotRect[],
  pointer: Point,
  direction: 1 | -1,
): InsertionPoint | null {
  const last = slots.at(-1);
  if (!last) return null;
  for (let start = 0, end = 0; start < slots.length; start = end) {
    while (end < slots.length && Math.abs(slots[end]!.rect.top - slots[start]!.rect.top) < 1) end++;
    const line = slots.slice(start, end);
    const bottom = Math.max(...line.map(({ rect }) => rect.bottom));
    if (pointer.y > (bottom + (slots[end]?.rect.top ?? bottom)) / 2) continue;
    const passed = line.filter(({ rect }) => (pointer.x - rect.left - rect.width / 2) * direction > 0);
    const target = slots[start + passed.length];
    if (target) return { id: target.id, side: 'before' };
    break;
  }
  return { id: last.id, side: 'after' };
}

/** A column is one line turned on its side. */
export const columnInsertionPoint = (slots: readonly PinSlotRect[], y: number): InsertionPoint | null =>
  pinInsertionPoint(
    slots.map(({ id, rect }) => ({
      id,
      rect: { left: rect.top, right: rect.bottom, width: rect.height, top: 0, bottom: 0, height: 0 },
    })),
    { x: y, y: 0 },
    1,
  );

/** The order with the id moved or inserted there; null when that changes nothing. */
export function moveBeside(ids: readonly string[], id: string, target: InsertionPoint): string[] | null {
  const others = ids.filter((other) => other !== id);
  const place = others.indexOf(target.id);
  if (place < 0) return null;
  const order = others.toSpliced(target.side === 'after' ? place + 1 : place, 0, id);
  return order.every((own, index) => own === ids[index]) ? null : order;
}

/** Where an element rests on the screen, whatever animation moves it just now. */
export function layoutRect(element: HTMLElement): Rect {
  let [left, top] = [0, 0];
  for (let inner: Element | null = element; inner instanceof HTMLElement; inner = inner.offsetParent) {
    if (inner.classList.contains('tamb-agents-list__content')) {
      const origin = inner.getBoundingClientRect();
      return new DOMRect(origin.left + left, origin.top + top, element.offsetWidth, element.offsetHeight);
    }
    left += inner.offsetLeft;
    top += inner.offsetTop;
  }
  return element.getBoundingClientRect();
}

import type { Snapshot } from './types.ts';

function writeStyle(element: HTMLElement, name: 'transform' | 'top' | 'height', value: string): void {
  if (element.style[name] !== value) element.style[name] = value;
}

export function placeRowElement(
  snapshot: Pick<Snapshot, 'rows'>,
  rowId: string,
  element: HTMLElement,
  boundaryStyledElements: WeakSet<HTMLElement>,
): void {
  const row = snapshot.rows.find((candidate) => candidate.rowId === rowId);
  if (!row) return;
  if (row.stickyBoundaryHeightPx !== undefined) {
    // Sticky positioning doesn't see transforms.
    writeStyle(element, 'transform', '');
    writeStyle(element, 'top', `${row.topPx}px`);
    writeStyle(element, 'height', `${row.stickyBoundaryHeightPx}px`);
    boundaryStyledElements.add(element);
    return;
  }
  if (boundaryStyledElements.delete(element)) {
    writeStyle(element, 'top', '');
    writeStyle(element, 'height', '');
  }
  writeStyle(element, 'transform', `translateY(${row.topPx}px)`);
}

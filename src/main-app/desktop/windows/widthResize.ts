import type { Rect } from '../../../desktop-runtime/contract/values.ts';

/**
 * The bounds of a window that grows or shrinks by `delta`. It grows to the right, then to the left where the display
 * ends, and stays on it.
 */
export function resizedBounds(content: Rect, workArea: Rect, delta: number, minimumWidth: number): Rect {
  const widest = Math.max(content.width, workArea.width);
  const width = Math.min(Math.max(content.width + delta, minimumWidth), widest);
  const overflow = Math.max(0, content.x + width - (workArea.x + workArea.width));
  const x = delta > 0 ? Math.max(workArea.x, content.x - overflow) : content.x;
  return { ...content, x: width === content.width ? content.x : x, width };
}

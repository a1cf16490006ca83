type WheelTurn = Pick<WheelEvent, 'deltaX' | 'deltaY' | 'deltaMode' | 'ctrlKey'>;

/** What is scrolled by a wheel that counts in pages. */
type Page = Pick<Element, 'clientWidth' | 'clientHeight'>;

/** How far browsers scroll for each line, for wheels that count in lines. */
const linePx = 16;
const countsLines = 1;
const countsPages = 2;

/** Some mice count lines or pages where others count pixels. */
export function wheelDelta(
  { deltaX, deltaY, deltaMode }: WheelTurn,
  page: Page,
): { xPx: number; yPx: number } {
  if (deltaMode === countsLines) return { xPx: deltaX * linePx, yPx: deltaY * linePx };
  if (deltaMode === countsPages) return { xPx: deltaX * page.clientWidth, yPx: deltaY * page.clientHeight };
  return { xPx: deltaX, yPx: deltaY };
}

/**
 * How far a turn of the wheel moves a horizontal strip, or null when it doesn't mean the strip. A wheel that only
 * turns one way counts too, and leads forward when it turns down; a touchpad's slight sideways drift doesn't count.
 */
export function horizontalWheelDelta(
  turn: WheelTurn,
  page: Page,
  direction: 'ltr' | 'rtl' = 'ltr',
): number | null {
  if (turn.ctrlKey) return null; // a pinch
  const { xPx, yPx } = wheelDelta(turn, page);
  if (Math.abs(xPx) >= Math.abs(yPx)) return xPx || null;
  return direction === 'rtl' ? -yPx : yPx;
}

import type { KeyboardEvent } from 'react';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';

const longestJump = createDelayPolicy({ name: 'row-focus-wait', delayMs: 2000 });

/** From top to bottom as they stand, which need not be their order in the document. */
export const rowElementsOf = (log: Element): HTMLElement[] =>
  [...log.querySelectorAll<HTMLElement>('.tamb-row')]
    .map((row) => ({ row, box: row.getBoundingClientRect() }))
    .filter(({ box }) => box.height > 0)
    .sort((a, b) => a.box.top - b.box.top)
    .map(({ row }) => row);

/** The first row that begins in view, or else the one that fills it. */
export function firstRowInView(log: Element): HTMLElement | undefined {
  const { top, bottom } = log.getBoundingClientRect();
  const rows = rowElementsOf(log).filter((row) => row.getBoundingClientRect().top < bottom);
  return rows.find((row) => row.getBoundingClientRect().top >= top) ?? rows.at(-1);
}

/** On a row that has the focus, up and down lead to its neighbours. */
export function moveRowFocus(event: KeyboardEvent<HTMLElement>): void {
  const { key, target, currentTarget: row } = event;
  if ((key !== 'ArrowUp' && key !== 'ArrowDown') || target !== row) return;
  if (event.altKey || event.ctrlKey || event.metaKey || event.shiftKey) return;
  const log = row.closest('[role="log"]');
  if (!log) return;
  // A row higher than the view is read first: until its edge shows, the keys scroll.
  const [view, box] = [log.getBoundingClientRect(), row.getBoundingClientRect()];
  if (key === 'ArrowUp' ? box.top < view.top - 1 : box.bottom > view.bottom + 1) return;
  const rows = rowElementsOf(log);
  const next = rows[rows.indexOf(row) + (key === 'ArrowUp' ? -1 : 1)];
  if (!next) return;
  event.preventDefault();
  next.focus({ preventScroll: true });
  if (next.offsetHeight < view.height) next.scrollIntoView({ block: 'nearest' });
}

/** The focus follows a jump. A far row is drawn only on the way there, and by then the user may have moved on. */
export function focusRowOnceDrawn(log: Element, rowKey: string): void {
  const origin = document.activeElement;
  const tryFocus = () => {
    const row = log.querySelector<HTMLElement>(`.tamb-row[data-row-key="${CSS.escape(rowKey)}"]`);
    if (!row) return;
    observer.disconnect();
    if ([origin, document.body].includes(document.activeElement)) row.focus({ preventScroll: true });
  };
  const observer = new MutationObserver(tryFocus);
  observer.observe(log, { childList: true, subtree: true });
  longestJump.arm(() => observer.disconnect());
  tryFocus();
}

import type { KeyboardEvent } from 'react';
import { revealInScrollArea } from '../scroll-area/reveal.ts';
import { isReachable, rowsOf } from './reachableRows.ts';

const arrowsOfLetters: Record<string, string> = {
  n: 'ArrowDown',
  j: 'ArrowDown',
  p: 'ArrowUp',
  k: 'ArrowUp',
};

/** Lets Ctrl with a letter stand for an arrow, and passes over rows that can't be reached. */
export function handleMenuKey(event: KeyboardEvent<HTMLElement> & { preventBaseUIHandler(): void }): void {
  const { key, ctrlKey, metaKey, altKey, shiftKey } = event;
  if (metaKey || altKey) return;
  if (ctrlKey) {
    const arrow = arrowsOfLetters[key.toLowerCase()];
    if (arrow) pressInstead(event, arrow);
  } else if (!shiftKey) {
    const target = rowToReach(event.currentTarget, event.target as HTMLElement, key);
    if (!target) return;
    event.preventDefault();
    event.stopPropagation();
    event.preventBaseUIHandler();
    target.focus({ preventScroll: true });
    revealInScrollArea(target);
  }
}

function pressInstead(event: KeyboardEvent, key: string): void {
  event.preventDefault();
  event.stopPropagation();
  event.target.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
}

/** Null when the primitive finds the right row itself. */
function rowToReach(popup: HTMLElement, from: HTMLElement, key: string): HTMLElement | null {
  if (!['ArrowDown', 'ArrowUp', 'Home', 'End'].includes(key)) return null;
  const rows = rowsOf(popup);
  const reachable = rows.filter(isReachable);
  if (reachable.length === rows.length || reachable.length === 0) return null;
  const place = rows.indexOf(from);
  if (place < 0 && from !== popup) return null;
  const first = reachable[0]!;
  const last = reachable.at(-1)!;
  if (key === 'Home' || (key === 'ArrowDown' && place < 0)) return first;
  if (key === 'End' || (key === 'ArrowUp' && place < 0)) return last;
  const next =
    key === 'ArrowDown'
      ? rows.slice(place + 1).find(isReachable)
      : rows.slice(0, place).findLast(isReachable);
  return next ?? from;
}

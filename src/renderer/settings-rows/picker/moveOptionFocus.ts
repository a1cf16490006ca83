import type { KeyboardEvent } from 'react';

const stepOfKey: Readonly<Record<string, number>> = { ArrowDown: 1, ArrowUp: -1 };

/** For a list's key presses. The focus stops at either end. */
export function moveOptionFocus(event: KeyboardEvent<HTMLElement>): void {
  const step = stepOfKey[event.key];
  if (!step || event.altKey || event.ctrlKey || event.metaKey || event.shiftKey) return;
  const options = [...event.currentTarget.querySelectorAll<HTMLElement>('[role="option"]')];
  const at = options.findIndex((option) => option === event.target);
  if (at < 0) return;
  event.preventDefault();
  const next = options[at + step];
  next?.focus({ preventScroll: true });
  next?.scrollIntoView({ block: 'nearest' });
}

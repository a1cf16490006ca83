import type { KeyboardEvent } from 'react';
import { directionalArrowStep, directionOf } from './readingDirection.ts';

/** For a `tablist`: the arrows, Home and End select a tab and focus it. The arrows wrap around. */
export function tabListKeyHandler(event: KeyboardEvent<HTMLElement>): void {
  const tabs = [...event.currentTarget.querySelectorAll<HTMLElement>('[role="tab"]')];
  const at = tabs.findIndex((tab) => tab === event.target);
  const step = directionalArrowStep(event.key, directionOf(event.currentTarget));
  const end = { Home: 0, End: -1 }[event.key];
  const to = step === null ? end : (at + step) % tabs.length;
  if (at < 0 || to === undefined) return;
  event.preventDefault();
  tabs.at(to)?.click();
  tabs.at(to)?.focus();
}

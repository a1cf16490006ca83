import type { KeyboardEvent } from 'react';
import type { Subject } from './sidebarState.ts';

const movements: Readonly<Record<string, (index: number, count: number) => number>> = {
  ArrowUp: (index) => index - 1,
  ArrowDown: (index) => index + 1,
  Home: () => 0,
  End: (_, count) => count - 1,
};

const ROW = 'button[data-agent-id], button[data-thread-id]';

/** Moves the focus from row to row, for the element that holds them. */
export function handleSidebarRowKeyDown(event: KeyboardEvent<HTMLElement>): void {
  const { key, target, currentTarget } = event;
  if (event.defaultPrevented || event.metaKey || event.ctrlKey || event.altKey || event.shiftKey) return;
  const move = Object.hasOwn(movements, key) ? movements[key] : undefined;
  if (!move || !(target instanceof HTMLElement)) return;
  const row = target.closest<HTMLElement>(ROW);
  const rows = [...currentTarget.querySelectorAll<HTMLElement>(ROW)];
  const index = row ? rows.indexOf(row) : -1;
  if (index < 0) return;
  event.preventDefault();
  rows[move(index, rows.length)]?.focus();
}

const attributeOf = { agent: 'data-agent-id', section: 'data-section-id' } as const;

/** The row or the header that an event has happened on. */
export function subjectAt(target: EventTarget | null): Subject | null {
  if (!(target instanceof Element)) return null;
  const { agentId, sectionId } = target.closest('button')?.dataset ?? {};
  if (agentId !== undefined) return { kind: 'agent', id: agentId };
  return sectionId === undefined ? null : { kind: 'section', id: sectionId };
}

export const elementOf = ({ kind, id }: Subject): HTMLElement | null =>
  document.querySelector(`.tamb-agents-list button[${attributeOf[kind]}="${CSS.escape(id)}"]`);

import { type FocusEvent, type KeyboardEvent, type MouseEvent, type PointerEvent, useRef } from 'react';
import { AGENTS_SECTION_ID } from '../../../../foundation/model/bots/sidebarSections.ts';
import { useClient } from '../../../client/useClient.tsx';
import { centreOf } from '../../../platform/ui-kit/menu/contextMenuAnchor.ts';
import { canRename } from '../../../client/roster/agentRow.ts';
import { handleSidebarRowKeyDown, subjectAt } from '../rowActions.ts';
import { useSidebar } from '../sidebarContext.ts';
import type { Subject } from '../sidebarState.ts';
import { followPointer, forgetPointer, steadyPress } from './steadyPress.ts';

/** Mouse and keyboard for all rows and headers, handled where they are held, so that a row is cheap to draw. */
export function useListInput(sidebarOrder: readonly string[]) {
  const { selection, roster } = useClient();
  const { state, bots } = useSidebar();
  const anchorId = useRef<string | null>(null);

  const toggle = (agentId: string) => {
    anchorId.current = agentId;
    state.toggleSelected(agentId);
  };
  const selectUpTo = (agentId: string) => {
    const to = sidebarOrder.indexOf(agentId);
    const from = sidebarOrder.indexOf(anchorId.current ?? selection.readCurrentAgentId() ?? '');
    if (from < 0 || to < 0) return toggle(agentId);
    state.change({ selectedIds: new Set(sidebarOrder.slice(Math.min(from, to), Math.max(from, to) + 1)) });
  };
  const rename = (subject: Subject) => {
    const agent = roster.agentNow(subject.id);
    const isAllowed =
      subject.kind === 'section' ? subject.id !== AGENTS_SECTION_ID : agent && canRename(agent);
    if (isAllowed) state.change({ renaming: subject });
  };
  /** The focus goes on into the chat, but F2 as the next key means the row that was just chosen. */
  const takeRenameKey = (subject: Subject) => {
    const next = new AbortController();
    const onNext = (event: Event) => {
      next.abort();
      if (!(event instanceof KeyboardEvent) || event.key !== 'F2' || event.defaultPrevented) return;
      event.preventDefault();
      rename(subject);
    };
    const { signal } = next;
    for (const type of ['keydown', 'pointerdown']) addEventListener(type, onNext, { signal });
  };

  return {
    onFocus({ target }: FocusEvent) {
      const subject = subjectAt(target);
      if (subject?.kind === 'agent') state.change({ focusedId: subject.id });
    },
    onPointerOver: ({ nativeEvent }: PointerEvent) => followPointer(nativeEvent),
    onPointerMove: ({ nativeEvent }: PointerEvent) => followPointer(nativeEvent),
    onPointerLeave: forgetPointer,
    onScroll: forgetPointer,
    onPointerDown: ({ nativeEvent }: PointerEvent) => steadyPress(nativeEvent),
    onClick(event: MouseEvent) {
      const subject = subjectAt(event.target);
      if (subject?.kind !== 'agent') return;
      if (event.shiftKey) return selectUpTo(subject.id);
      if (event.ctrlKey || event.metaKey) return toggle(subject.id);
      anchorId.current = subject.id;
      state.clearSelection();
      selection.select(subject.id, { sessionId: '' });
      takeRenameKey(subject);
    },
    onContextMenu(event: MouseEvent) {
      const subject = subjectAt(event.target);
      if (!subject) return;
      event.preventDefault();
      state.change({ menu: { ...subject, at: { x: event.clientX, y: event.clientY } } });
    },
    onKeyDown(event: KeyboardEvent<HTMLElement>) {
      handleSidebarRowKeyDown(event);
      const { key, target } = event;
      const subject = subjectAt(target);
      if (!subject || event.defaultPrevented || !(target instanceof Element)) return;
      const isRow = subject.kind === 'agent';
      if (key === 'ContextMenu' || (key === 'F10' && event.shiftKey))
        state.change({ menu: { ...subject, at: centreOf(target) } });
      else if (key === 'F2') rename(subject);
      else if (key === 'Delete' && isRow) bots.requestDelete(bots.targetsOf(subject.id));
      else if (key === ' ' && isRow && (event.ctrlKey || event.metaKey)) toggle(subject.id);
      else if (key === 'Escape' && state.snapshots.get().selectedIds.size > 0) state.clearSelection();
      else return;
      event.preventDefault();
    },
  };
}

import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { elementOf } from '../rowActions.ts';
import { useSidebar } from '../sidebarContext.ts';

const LAYERS = '[role=menu], [role=alertdialog], [data-base-ui-focus-guard]';

/**
 * A row that is pinned, moved, hidden or deleted leaves the document, often while its menu or a question has the
 * focus, which then has nowhere to return to. It goes to that Bot's new row, or to the one in its place.
 */
export function useFocusKeptInList(
  list: RefObject<HTMLElement | null>,
  sidebarOrder: readonly string[],
): void {
  const { state } = useSidebar();
  const before = useRef(sidebarOrder);

  useLayoutEffect(() => {
    const { focusedId } = state.snapshots.get();
    const place = focusedId === null ? -1 : before.current.indexOf(focusedId);
    before.current = sidebarOrder;
    if (focusedId !== null && place >= 0 && !sidebarOrder.includes(focusedId))
      state.change({ focusedId: sidebarOrder[place] ?? sidebarOrder.at(-1) ?? null });
  }, [state, sidebarOrder]);

  useEffect(() => {
    /** The row that had the focus, until the user goes anywhere but to a menu or a question. */
    let row: HTMLElement | null = null;
    const restore = (event: Event) => {
      const { focusedId } = state.snapshots.get();
      if (!row || row.isConnected || focusedId === null) return false;
      row = null;
      event.stopPropagation();
      elementOf({ kind: 'agent', id: focusedId })?.focus({ preventScroll: true });
      return true;
    };
    const onFocus = (event: FocusEvent) => {
      const { target } = event;
      if (!(target instanceof HTMLElement) || target.closest(LAYERS)) return;
      // A layer that misses its opener falls back on whatever opened one before.
      if (target instanceof HTMLButtonElement && restore(event)) return;
      row = target.matches('[data-agent-id]') && list.current?.contains(target) ? target : null;
    };
    const onPress = ({ target }: PointerEvent) => {
      if (target instanceof Element && !target.closest(LAYERS) && !row?.contains(target)) row = null;
    };
    const onKeyDown = (event: KeyboardEvent) => {
      const isMoving = event.key === 'Tab' || event.key.startsWith('Arrow');
      if (isMoving && event.target === document.body && restore(event)) event.preventDefault();
    };
    const listening = new AbortController();
    const options = { signal: listening.signal, capture: true };
    document.addEventListener('focusin', onFocus, options);
    document.addEventListener('pointerdown', onPress, options);
    document.addEventListener('keydown', onKeyDown, options);
    return () => listening.abort();
  }, [list, state]);
}

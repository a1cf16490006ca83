import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import type { Handle } from '../../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import { elementOf, subjectAt } from '../rowActions.ts';
import { useSidebar } from '../sidebarContext.ts';

const LAYERS = '[role=menu], [role=alertdialog], [data-base-ui-focus-guard], [data-focus-skip=park]';
const KEPT = '.tamb-agents-list :is([data-agent-id], [data-section-id]), .tamb-agents-state button';
const layerClosing = createDelayPolicy({ name: 'sidebar-layer-closing', delayMs: 300 });
const TAB_STOP = '[data-agent-id]:not([tabindex="-1"])';

/**
 * A row that is pinned, moved, hidden or deleted leaves the document, often while its menu or a question has the
 * focus, which then has nowhere to return to. It goes to that Bot's new row, or to the one in its place.
 * The same holds for a section's header, and for the button of a notice that has gone.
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
    /** What had the focus, until the user goes anywhere but to a menu or a question. */
    let held: HTMLElement | null = null;
    /** From a layer's focus until it has long gone, or the user's next key or press outside of one. */
    let wasInLayer = false;
    let layerEnd: Handle | null = null;
    let isRestoring = false;
    const restore = () => {
      const { renaming, dragged } = state.snapshots.get();
      if (!held || renaming || dragged) return;
      const subject = subjectAt(held);
      const heir = (subject && elementOf(subject)) ?? list.current?.querySelector<HTMLElement>(TAB_STOP);
      heir?.focus({ preventScroll: true });
      if (heir?.matches(':focus-visible')) heir.scrollIntoView({ block: 'nearest' });
    };
    // No event tells that the focus has gone with its element. A layer that closes gets its own try first.
    const isLost = () => document.activeElement === document.body;
    const removals = new MutationObserver(() => {
      if (isLost()) requestAnimationFrame(() => isLost() && restore());
    });
    const hold = (element: HTMLElement | null) => {
      held = element;
      if (element) removals.observe(document.body, { childList: true, subtree: true });
      else removals.disconnect();
    };
    const onFocus = ({ target }: FocusEvent) => {
      if (!(target instanceof HTMLElement)) return;
      layerEnd?.dispose();
      if (target.closest(LAYERS)) {
        wasInLayer = true;
        return;
      }
      // Later, only a screen reader moves the focus without a key or a press.
      if (wasInLayer) layerEnd = layerClosing.arm(() => (wasInLayer = false));
      // A layer that misses its opener falls back on whatever opened one before; a menu and its submenu each do.
      if (wasInLayer && !isRestoring && target instanceof HTMLButtonElement) {
        isRestoring = true;
        restore();
        isRestoring = false;
        if (document.activeElement !== target) return;
      }
      hold(target.matches(KEPT) ? target : null);
    };
    const onInput = ({ target, type }: Event) => {
      if (!(target instanceof Element) || target.closest(LAYERS)) return;
      wasInLayer = false;
      if (type === 'pointerdown' && !held?.contains(target)) hold(null);
    };
    const listening = new AbortController();
    const options = { signal: listening.signal, capture: true };
    document.addEventListener('focusin', onFocus, options);
    document.addEventListener('pointerdown', onInput, options);
    document.addEventListener('keydown', onInput, options);
    return () => {
      listening.abort();
      layerEnd?.dispose();
      hold(null);
    };
  }, [list, state]);
}

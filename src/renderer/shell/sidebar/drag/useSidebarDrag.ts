import type {
  DragEndEvent,
  DragMoveEvent,
  DragStartEvent,
  DropAnimationKeyframeResolver,
} from '@dnd-kit/core';
import { type RefObject, useEffect, useRef, useState } from 'react';
import { structuralEquals } from '../../../../foundation/resources/structuralEquals.ts';
import { usePinnedAgents } from '../../../client/ui-state/useUiState.ts';
import { useSidebar } from '../sidebarContext.ts';
import type { Glide } from '../sidebarState.ts';
import { applyDrop } from './applyDrop.ts';
import type { GapMetrics } from './collision.ts';
import { SidebarDragItem } from './dragItem.ts';
import { columnInsertionPoint, layoutRect, moveBeside, type PinSlotRect, type Rect } from './pinOrder.ts';

const slotsIn = (sidebar: HTMLElement | null): PinSlotRect[] =>
  [...(sidebar?.querySelectorAll<HTMLElement>('[data-pin-slot-id]') ?? [])].map((slot) => ({
    id: slot.dataset.pinSlotId ?? '',
    rect: layoutRect(slot),
  }));

/** What a drag measures, previews and finally does. `overlay` is what follows the pointer. */
export function useSidebarDrag(
  sidebar: RefObject<HTMLElement | null>,
  overlay: RefObject<HTMLElement | null>,
) {
  const { state, bots, sections } = useSidebar();
  const { pinnedIds, setPinned, reorderPins } = usePinnedAgents('drag');
  const [gap, setGap] = useState<GapMetrics | null>(null);
  /** As they stood at the start: the preview moves the tiles, and must not move the targets. */
  const slots = useRef<PinSlotRect[]>([]);
  const pointer = useRef<PointerEvent | null>(null);
  const landing = useRef<Rect | null>(null);
  const glides = useRef(0);

  useEffect(() => {
    const follow = (event: PointerEvent) => {
      pointer.current = event;
    };
    window.addEventListener('pointermove', follow, { capture: true, passive: true });
    return () => window.removeEventListener('pointermove', follow, { capture: true });
  }, []);

  const clearDrag = () => state.change({ dragged: null, previewedPins: null });
  const scrolledSinceStart = () =>
    (slots.current[0]?.rect.top ?? 0) - (slotsIn(sidebar.current)[0]?.rect.top ?? 0);

  function glideOf(agentId: string): Glide | null {
    const slot = slotsIn(sidebar.current).find(({ id }) => id === agentId);
    const from = overlay.current?.getBoundingClientRect();
    if (!slot || !from) return null;
    return {
      id: agentId,
      x: from.left - slot.rect.left,
      y: from.top - slot.rect.top,
      nonce: ++glides.current,
    };
  }

  function dropOutside(agentId: string) {
    if (!pointer.current) return;
    const { clientX, clientY, screenX, screenY } = pointer.current;
    const isInWindow = clientX >= 0 && clientY >= 0 && clientX <= innerWidth && clientY <= innerHeight;
    if (!isInWindow) bots.popOut(agentId, { x: Math.round(screenX), y: Math.round(screenY) });
  }

  const keyframes: DropAnimationKeyframeResolver = ({ transform: { initial }, dragOverlay: { rect } }) => {
    const { left, top } = landing.current ?? rect;
    const moved = (x: number, y: number) => ({
      transform: `translate(${initial.x + x}px, ${initial.y + y}px)`,
    });
    return [moved(0, 0), moved(left - rect.left, top - rect.top)];
  };

  return {
    gap,
    keyframes,
    clearDrag,
    onDragStart({ active, activatorEvent: { target } }: DragStartEvent) {
      const dragged = SidebarDragItem.read(active.data.current);
      landing.current = null;
      slots.current = slotsIn(sidebar.current);
      const row =
        dragged?.kind === 'agent' && target instanceof Element ? target.closest('[data-agent-id]') : null;
      const last = slots.current.at(-1);
      setGap(
        row && last ? { rowTop: row.getBoundingClientRect().top, lastPinRowBottom: last.rect.bottom } : null,
      );
      state.change({ dragged, glide: null });
    },
    onDragMove({ over }: DragMoveEvent) {
      const { dragged, previewedPins } = state.snapshots.get();
      if (!dragged || !pointer.current || over?.id !== SidebarDragItem.pinGrid().dndId) return;
      const point = columnInsertionPoint(slots.current, pointer.current.clientY + scrolledSinceStart());
      const order = point && moveBeside(pinnedIds, dragged.id, point);
      if (!structuralEquals(order, previewedPins)) state.change({ previewedPins: order });
    },
    onDragEnd({ over }: DragEndEvent) {
      const { dragged, previewedPins } = state.snapshots.get();
      const target = SidebarDragItem.read(over?.data.current);
      const isOnPins = target?.kind === 'pin-grid';
      if (dragged?.kind === 'pinned-tile' && isOnPins)
        landing.current = slotsIn(sidebar.current).find(({ id }) => id === dragged.id)?.rect ?? null;
      if (dragged?.kind === 'agent' && isOnPins) state.change({ glide: glideOf(dragged.id) });
      clearDrag();
      if (dragged)
        applyDrop(
          { dragged, target, previewedPins },
          { setPinned, reorderPins, assign: sections.assign, moveSection: sections.move, dropOutside },
        );
    },
  };
}

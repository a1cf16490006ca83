import { type KeyboardEvent, useCallback, useRef, useState, useSyncExternalStore } from 'react';
import { SIDEBAR_WIDTH } from '../../client/ui-state/columnWidths.ts';
import { sidebarWidthOf } from '../../client/ui-state/layoutRecord.ts';
import { isSidebarShownCollapsed } from '../../client/ui-state/sidebarMode.ts';
import { useSidebarLayout } from '../../client/ui-state/useUiState.ts';
import { useClient } from '../../client/useClient.tsx';
import { usePointerResize } from '../../platform/behaviours/pointerResize.ts';
import { directionalArrowStep, mirrorForDirection } from '../../platform/input/readingDirection.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from '../sidebar/messages.ts';

const RAIL_PX = 56;
/** Dragged narrower than this, the sidebar becomes the rail. */
const COLLAPSES_BELOW_PX = 160;
const KEY_STEP_PX = 16;

function subscribeToWindowWidth(fn: () => void) {
  window.addEventListener('resize', fn);
  return () => window.removeEventListener('resize', fn);
}

/** How wide the sidebar is. A drag shows at once and is stored when it ends. */
export function useSidebarWidth({ needsRoom }: { needsRoom: boolean }) {
  const { reports } = useClient();
  const stored = useSidebarLayout();
  const [draggedPx, setDraggedPx] = useState<number | null>(null);
  const layoutAt = (px: number) =>
    px < COLLAPSES_BELOW_PX
      ? { expandedWidth: stored.expandedWidth, isCollapsed: true }
      : { expandedWidth: sidebarWidthOf(px), isCollapsed: false };
  const { expandedWidth, isCollapsed } = draggedPx === null ? stored : layoutAt(draggedPx);
  const isShownCollapsed = useSyncExternalStore(
    subscribeToWindowWidth,
    useCallback(
      () => isSidebarShownCollapsed({ expandedWidth, isCollapsed }, innerWidth),
      [expandedWidth, isCollapsed],
    ),
  );
  const isRail = isShownCollapsed && !needsRoom;
  return {
    isRail,
    widthPx: isRail ? RAIL_PX : expandedWidth,
    onResize: setDraggedPx,
    onResizeEnd(px = draggedPx) {
      setDraggedPx(null);
      if (px === null) return;
      const layout = layoutAt(px);
      stored.setLayout(layout);
      const isFolded = layout.isCollapsed !== stored.isCollapsed;
      // Each press of an arrow key is a small step that isn't worth reporting.
      if (!isFolded && px !== draggedPx) return;
      const action = isFolded ? (layout.isCollapsed ? 'collapsed' : 'expanded') : 'resized';
      reports.reportSidebarAction({ action, entrypoint: 'drag' });
    },
  };
}

export function SidebarResizeHandle({
  isRail,
  widthPx,
  onResize,
  onResizeEnd,
}: ReturnType<typeof useSidebarWidth>) {
  const say = useTranslate();
  const start = useRef({ x: 0, widthPx: 0 });
  const { onPointerDown, attachGuard } = usePointerResize({
    cursor: 'col-resize',
    onResizeStart(event) {
      const sidebar = event.currentTarget.parentElement;
      if (!sidebar) return false;
      event.preventDefault();
      start.current = { x: event.clientX, widthPx: sidebar.getBoundingClientRect().width };
      return true;
    },
    onResizeMove: ({ clientX }) =>
      onResize(start.current.widthPx + mirrorForDirection(clientX - start.current.x)),
    onResizeEnd: () => onResizeEnd(),
  });
  const onKeyDown = (event: KeyboardEvent) => {
    const step = directionalArrowStep(event.key);
    if (step === null) return;
    event.preventDefault();
    if (isRail) onResizeEnd(step === 1 ? SIDEBAR_WIDTH.least : RAIL_PX);
    else onResizeEnd(step === -1 && widthPx === SIDEBAR_WIDTH.least ? RAIL_PX : widthPx + step * KEY_STEP_PX);
  };
  return (
    <div
      ref={attachGuard}
      className="tamb-sidebar-resize-handle"
      role="separator"
      aria-orientation="vertical"
      aria-label={say(text.resize)}
      aria-valuemin={RAIL_PX}
      aria-valuemax={SIDEBAR_WIDTH.most}
      aria-valuenow={Math.round(widthPx)}
      tabIndex={0}
      onPointerDown={onPointerDown}
      onKeyDown={onKeyDown}
    />
  );
}

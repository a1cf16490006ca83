import { type PointerEvent as ReactPointerEvent, type RefCallback, useCallback, useState } from 'react';
import { clamp } from '../../../foundation/clamp.ts';
import { type ResizeHandlers, usePointerResize } from './pointerResize.ts';

interface Place {
  left: number;
  top: number;
}

/** A floating panel that is moved by its header. */
export function useDraggablePanel(): {
  attachPanel: RefCallback<HTMLElement>;
  onHeaderPointerDown(event: ReactPointerEvent<HTMLElement>): void;
} {
  const [mover] = useState(createPanelMover);
  const { onPointerDown, attachGuard } = usePointerResize(mover);

  const attachPanel = useCallback(
    (panel: HTMLElement | null) => {
      if (!panel) return;
      const releases = [mover.attach(panel), attachGuard(panel)];
      return () => {
        for (const release of releases.reverse()) release();
      };
    },
    [mover, attachGuard],
  );
  return { attachPanel, onHeaderPointerDown: onPointerDown };
}

function createPanelMover(): ResizeHandlers & { attach(panel: HTMLElement): () => void } {
  let panel: HTMLElement | null = null;
  let place: Place | null = null;
  let start: { place: Place; clientX: number; clientY: number } | null = null;

  const moveTo = (wanted: Place) => {
    if (!panel) return;
    place = clampToWindow(wanted, panel);
    Object.assign(panel.style, {
      left: `${place.left}px`,
      top: `${place.top}px`,
      right: 'auto',
      bottom: 'auto',
      margin: '0',
    });
  };
  const keepInWindow = () => {
    if (place && !start) moveTo(place);
  };

  return {
    cursor: 'grabbing',
    attach(element) {
      panel = element;
      const sizes = new ResizeObserver(keepInWindow);
      sizes.observe(element);
      window.addEventListener('resize', keepInWindow);
      return () => {
        panel = null;
        place = null;
        sizes.disconnect();
        window.removeEventListener('resize', keepInWindow);
      };
    },
    onResizeStart(event) {
      const isOnButton = event.target instanceof Element && event.target.closest('button') !== null;
      if (!panel || event.button !== 0 || isOnButton) return false;
      event.preventDefault();
      const { left, top } = panel.getBoundingClientRect();
      // Either would move it once more.
      panel.style.animation = 'none';
      panel.style.transform = 'none';
      moveTo({ left, top });
      start = { place: { left, top }, clientX: event.clientX, clientY: event.clientY };
      return true;
    },
    onResizeMove(event) {
      if (!start) return;
      moveTo({
        left: start.place.left + event.clientX - start.clientX,
        top: start.place.top + event.clientY - start.clientY,
      });
    },
    onResizeEnd() {
      start = null;
    },
  };
}

/** A panel larger than the window keeps its header in sight. */
function clampToWindow({ left, top }: Place, panel: HTMLElement): Place {
  const within = (at: number, room: number) => clamp(at, 0, room);
  return {
    left: within(left, window.innerWidth - panel.offsetWidth),
    top: within(top, window.innerHeight - panel.offsetHeight),
  };
}

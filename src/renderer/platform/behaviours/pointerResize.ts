import { type PointerEvent as ReactPointerEvent, useLayoutEffect, useState } from 'react';

export interface ResizeHandlers {
  /** Returns whether the drag may begin. */
  onResizeStart(event: ReactPointerEvent<HTMLElement>): boolean;
  onResizeMove(event: PointerEvent): void;
  onResizeEnd(): void;
  /** Cursor over the whole page during the drag. */
  cursor: string;
}

export interface PointerResize {
  onPointerDown(event: ReactPointerEvent<HTMLElement>): void;
  /** For the `ref` of the handle: the drag ends when the handle is removed. */
  attachGuard(element: HTMLElement | null): () => void;
}

/** Lets the user change a size or a place by dragging a handle. */
export function usePointerResize(handlers: ResizeHandlers): PointerResize {
  const [resize] = useState(() => createPointerResize(handlers));
  useLayoutEffect(() => resize.follow(handlers));
  return resize;
}

function createPointerResize(first: ResizeHandlers): PointerResize & { follow(next: ResizeHandlers): void } {
  let handlers = first;
  let endActive: (() => void) | null = null;

  return {
    follow(next) {
      handlers = next;
    },
    attachGuard: () => () => endActive?.(),
    onPointerDown(event) {
      if (endActive) return;
      const { currentTarget: handle, pointerId } = event;
      handle.setPointerCapture(pointerId);
      if (!handlers.onResizeStart(event)) return handle.releasePointerCapture(pointerId);
      const onMove = (move: PointerEvent) => handlers.onResizeMove(move);
      endActive = beginDrag({ handle, pointerId, cursor: handlers.cursor, onMove }, () => {
        endActive = null;
        handlers.onResizeEnd();
      });
    },
  };
}

interface Drag {
  handle: HTMLElement;
  pointerId: number;
  cursor: string;
  onMove(event: PointerEvent): void;
}

/** The returned function ends the drag. So do releasing the button, pressing Escape and switching to another window. */
function beginDrag({ handle, pointerId, cursor, onMove }: Drag, onEnd: () => void): () => void {
  const { body } = handle.ownerDocument;
  const listening = new AbortController();
  const { signal } = listening;
  body.style.cursor = cursor;
  body.style.userSelect = 'none';

  const end = () => {
    if (signal.aborted) return;
    listening.abort();
    if (handle.hasPointerCapture(pointerId)) handle.releasePointerCapture(pointerId);
    body.style.cursor = '';
    body.style.userSelect = '';
    onEnd();
  };
  const move = (event: PointerEvent) => {
    if (event.pointerId === pointerId) onMove(event);
  };
  const endOnEscape = (event: KeyboardEvent) => {
    if (event.key !== 'Escape') return;
    // Escape ends only the drag.
    event.preventDefault();
    event.stopPropagation();
    end();
  };

  window.addEventListener('pointermove', move, { signal });
  for (const name of ['pointerup', 'pointercancel', 'blur']) window.addEventListener(name, end, { signal });
  window.addEventListener('keydown', endOnEscape, { signal, capture: true });
  handle.addEventListener('lostpointercapture', end, { signal });
  return end;
}

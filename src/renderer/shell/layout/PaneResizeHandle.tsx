import { type KeyboardEvent, useRef } from 'react';
import { usePointerResize } from '../../platform/behaviours/pointerResize.ts';
import { directionalArrowStep, mirrorForDirection } from '../../platform/input/readingDirection.ts';
import './paneResizeHandle.css';

const KEY_STEP_PX = 16;

export interface PaneResizeHandleProps {
  label: string;
  width: number;
  leastWidth: number;
  mostWidth: number;
  onResize(width: number): void;
  onResizeEnd(): void;
}

/** The inner edge of a pane at the window's end. */
export function PaneResizeHandle({
  label,
  width,
  leastWidth,
  mostWidth,
  onResize,
  onResizeEnd,
}: PaneResizeHandleProps) {
  const start = useRef({ x: 0, width });
  const { onPointerDown, attachGuard } = usePointerResize({
    cursor: 'col-resize',
    onResizeStart(event) {
      event.preventDefault();
      start.current = { x: event.clientX, width };
      return true;
    },
    onResizeMove: ({ clientX }) =>
      onResize(start.current.width - mirrorForDirection(clientX - start.current.x)),
    onResizeEnd,
  });
  const onKeyDown = (event: KeyboardEvent) => {
    const step = directionalArrowStep(event.key);
    if (step === null) return;
    event.preventDefault();
    onResize(width - step * KEY_STEP_PX);
  };
  return (
    <div
      ref={attachGuard}
      role="separator"
      tabIndex={0}
      className="tamb-pane-resize"
      aria-orientation="vertical"
      aria-label={label}
      aria-valuenow={Math.round(width)}
      aria-valuemin={leastWidth}
      aria-valuemax={Math.round(mostWidth)}
      {...{ onPointerDown, onKeyDown }}
      onKeyUp={onResizeEnd}
      onBlur={onResizeEnd}
    />
  );
}

import { type KeyboardEvent, useRef } from 'react';
import { INFO_PANE_WIDTH } from '../../client/ui-state/layoutRecord.ts';
import { usePointerResize } from '../../platform/behaviours/pointerResize.ts';
import { directionalArrowStep, mirrorForDirection } from '../../platform/input/readingDirection.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

const KEY_STEP_PX = 16;

export interface InfoPaneResizeHandleProps {
  width: number;
  mostWidth: number;
  onResize(width: number): void;
  onResizeEnd(): void;
}

export function InfoPaneResizeHandle({ width, mostWidth, onResize, onResizeEnd }: InfoPaneResizeHandleProps) {
  const say = useTranslate();
  const start = useRef({ x: 0, width });
  const { onPointerDown, attachGuard } = usePointerResize({
    cursor: 'col-resize',
    onResizeStart(event) {
      const pane = event.currentTarget.parentElement;
      if (!pane) return false;
      event.preventDefault();
      start.current = { x: event.clientX, width: pane.getBoundingClientRect().width };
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
      className="tamb-info-pane__resize"
      aria-orientation="vertical"
      aria-label={say(text.resize)}
      aria-valuenow={Math.round(width)}
      aria-valuemin={INFO_PANE_WIDTH.least}
      aria-valuemax={Math.round(mostWidth)}
      {...{ onPointerDown, onKeyDown }}
      onKeyUp={onResizeEnd}
      onBlur={onResizeEnd}
    />
  );
}

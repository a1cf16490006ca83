import type { CSSProperties, ReactNode, SyntheticEvent } from 'react';
import { useTranslate } from '../../messages/useTranslate.ts';
import { DialogRoot } from '../../ui-kit/dialog/DialogRoot.tsx';
import { IconButton } from '../../ui-kit/buttons/IconButton.tsx';
import { text } from './messages.ts';
import './PanZoomViewer.css';
import { usePanZoom } from './usePanZoom.ts';
import { type Size, ZOOM_STEP } from './zoom.ts';

export interface PanZoomViewerProps {
  classPrefix: string;
  label: string;
  closeLabel: string;
  contentSize: Size;
  /** Dragging over the content selects its text, and the wheel pans. */
  isSelectable: boolean;
  themeStyle?: CSSProperties | undefined;
  toolbarExtra?: ReactNode;
  onClose(): void;
  children: ReactNode;
}

/** React passes events from a portal on to whatever opened it, such as a message with a menu of its own. */
const keepInside = (event: SyntheticEvent) => event.stopPropagation();

/** Fills the window. Arrow keys pan, plus and minus zoom, 0 fits the content again. */
export function PanZoomViewer({
  classPrefix,
  label,
  closeLabel,
  contentSize,
  isSelectable,
  themeStyle,
  toolbarExtra,
  onClose,
  children,
}: PanZoomViewerProps) {
  const say = useTranslate();
  const classOf = (part: string) => `tamb-kit-pan-zoom${part} ${classPrefix}${part}`;
  const {
    transform: { x, y, scale },
    isDragging,
    zoomBy,
    onKeyDown,
    viewportProps,
  } = usePanZoom({ contentSize, isSelectable, canvasClass: `${classPrefix}__canvas`, onDismiss: onClose });
  const look = { variant: 'ghost', size: 'sm' } as const;
  return (
    <DialogRoot open onOpenChange={onClose} aria-label={label} className={classOf('')} rootStyle={themeStyle}>
      <div onKeyDown={onKeyDown} onDoubleClick={keepInside}>
        <div
          {...viewportProps}
          className={classOf('__viewport')}
          tabIndex={0}
          role="group"
          aria-label={label}
          data-dragging={isDragging || undefined}
        >
          <div
            className={classOf('__canvas')}
            data-selectable={isSelectable || undefined}
            style={{ ...contentSize, transform: `translate(${x}px, ${y}px) scale(${scale})` }}
          >
            {children}
          </div>
        </div>
        <div className={classOf('__toolbar')}>
          {toolbarExtra}
          <IconButton
            {...look}
            data-step
            icon="zoom-out"
            aria-label={say(text.zoomOut)}
            onClick={() => zoomBy(1 / ZOOM_STEP)}
          />
          <IconButton
            {...look}
            data-step
            icon="zoom-in"
            aria-label={say(text.zoomIn)}
            onClick={() => zoomBy(ZOOM_STEP)}
          />
          <IconButton {...look} icon="close" aria-label={closeLabel} onClick={onClose} />
        </div>
      </div>
    </DialogRoot>
  );
}

import { type ClipboardEvent, type DragEvent, type ReactNode, useState } from 'react';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import './cardPhotos.css';
import { text } from './messages.ts';
import type { PhotoFill } from './usePhotoFill.ts';

interface PhotoFillBoundaryProps {
  fill: PhotoFill;
  /** Covers the form while photos are dragged over it, instead of a plain line of text. */
  overlay?: ReactNode;
  children: ReactNode;
}

/** Takes the files that are dropped or pasted on it, and passes none on: the chat would attach the card's photo. */
export function PhotoFillBoundary({ fill, overlay, children }: PhotoFillBoundaryProps) {
  const say = useTranslate();
  const [depth, setDepth] = useState(0);
  const withFiles = (act?: (transfer: DataTransfer) => void) => (event: DragEvent | ClipboardEvent) => {
    const transfer = 'dataTransfer' in event ? event.dataTransfer : event.clipboardData;
    if (!transfer.types.includes('Files')) return;
    event.preventDefault();
    event.stopPropagation();
    act?.(transfer);
  };
  const take = withFiles(({ files }) => {
    setDepth(0);
    fill.add([...files]);
  });
  const boundaryProps = {
    onDragEnter: withFiles(() => setDepth((before) => before + 1)),
    onDragOver: withFiles(),
    onDragLeave: withFiles(() => setDepth((before) => Math.max(0, before - 1))),
    onDrop: take,
    onPaste: take,
  };
  return (
    <div className="tamb-photo-boundary" {...boundaryProps}>
      {children}
      {depth > 0 && fill.canAct && (overlay ?? <p className="tamb-photo-boundary__drop">{say(text.drop)}</p>)}
    </div>
  );
}

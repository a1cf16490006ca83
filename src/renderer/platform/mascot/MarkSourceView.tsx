import { useId, useLayoutEffect, useRef } from 'react';
import { canvasStyle } from './canvasStyle.ts';
import { drawingScale } from './design/space.ts';
import { watchInView } from './engine/inView.ts';
import { viewSource } from './engine/markSources.ts';
import { pictureDocument } from './engine/picture.ts';
import { patchSvg } from './svg/patch.ts';
import './mascot.css';

export interface MascotSourceViewProps {
  /** The id of the `BotMascot` to show. */
  sourceId: string;
  /** Pixels, or a CSS length. */
  size: number | string;
}

/** Shows a mascot that is drawn elsewhere in the page, in the colours of the mark around it. */
export function MascotSourceView({ sourceId, size }: MascotSourceViewProps) {
  const id = `mark-${useId().replaceAll(/[^\w-]/g, '')}`;
  const host = useRef<HTMLSpanElement>(null);
  const canvas = useRef<HTMLSpanElement>(null);

  useLayoutEffect(() => {
    const [around, surface] = [host.current!, canvas.current!];
    let stopViewing: (() => void) | undefined;
    const look = () =>
      viewSource(sourceId, (frame) => {
        if (!frame) return surface.replaceChildren();
        const appearance = { ...frame.appearance, ink: `var(--tamb-mark-ink, ${frame.appearance.ink})` };
        patchSvg(surface, pictureDocument(frame.picture, appearance, id, frame.size * drawingScale));
      });
    const stopWatching = watchInView(around, (isInView) => {
      if (isInView) stopViewing ??= look();
      else {
        stopViewing?.();
        stopViewing = undefined;
      }
    });
    return () => {
      stopWatching();
      stopViewing?.();
    };
  }, [sourceId, id]);

  return (
    <span ref={host} className="tamb-mascot" style={{ width: size, height: size }}>
      <span ref={canvas} className="tamb-mascot__canvas" style={canvasStyle} />
    </span>
  );
}

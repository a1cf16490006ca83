import { useCallback } from 'react';

export interface VisualizationFrameHostProps {
  frame: HTMLIFrameElement;
  /** Puts the frame in. What it returns is called before this place goes. */
  attach(element: HTMLDivElement, frame: HTMLIFrameElement): void | (() => void);
}

/** A place for a frame that runs already. */
export function VisualizationFrameHost({ frame, attach }: VisualizationFrameHostProps) {
  const place = useCallback((element: HTMLDivElement) => attach(element, frame), [attach, frame]);
  return <div ref={place} className="tamb-visualization__host" />;
}

/** A running frame goes on in its new place, where `append` would load it anew. */
export function moveFrame(frame: HTMLIFrameElement, into: Element): void {
  if (frame.parentNode === into) return;
  if (frame.isConnected && into.isConnected) into.moveBefore(frame, null);
  else into.append(frame);
}

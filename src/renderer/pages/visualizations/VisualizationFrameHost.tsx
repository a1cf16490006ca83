import { useCallback } from 'react';

export interface VisualizationFrameHostProps {
  frame: HTMLIFrameElement;
  /** Puts the frame into the element. The returned function is called before the element goes. */
  attach(element: HTMLDivElement, frame: HTMLIFrameElement): void | (() => void);
}

/** A place for a frame that is already running. */
export function VisualizationFrameHost({ frame, attach }: VisualizationFrameHostProps) {
  const place = useCallback((element: HTMLDivElement) => attach(element, frame), [attach, frame]);
  return <div ref={place} className="tamb-visualization__host" />;
}

/** Moves a running frame without loading it anew, as `append` would. */
export function moveFrame(frame: HTMLIFrameElement, into: Element): void {
  if (frame.parentNode === into) return;
  if (frame.isConnected && into.isConnected) into.moveBefore(frame, null);
  else into.append(frame);
}

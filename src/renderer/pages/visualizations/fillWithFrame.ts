import type { Stop } from '../../../foundation/ports/listeners.ts';
import { postVisualizationBounds } from './bounds.ts';
import { moveFrame } from './VisualizationFrameHost.tsx';

/** Puts the frame into a large view, and gives the drawing all of its room. */
export function fillWithFrame(element: HTMLElement, frame: HTMLIFrameElement): Stop {
  moveFrame(frame, element);
  const fit = () => {
    const mostHeightPx = element.clientHeight;
    postVisualizationBounds(frame, { contentHeightPx: mostHeightPx, mostHeightPx });
  };
  const resized = new ResizeObserver(fit);
  resized.observe(element);
  // A new frame hears nothing before it has loaded.
  frame.addEventListener('load', fit);
  return () => {
    resized.disconnect();
    frame.removeEventListener('load', fit);
  };
}

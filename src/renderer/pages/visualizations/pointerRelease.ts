import { POINTER_RELEASE_MESSAGE } from '../../../foundation/frames/visualizationFrame.ts';

/** Tells the frame that the pointer has left it, which a frame may miss when the pointer is quick. */
export function armPointerRelease(frame: HTMLIFrameElement, onRelease: () => void) {
  const { ownerDocument } = frame;
  const dispose = () => ownerDocument.removeEventListener('pointermove', release, true);
  const release = ({ target }: PointerEvent) => {
    if (target === frame) return;
    dispose();
    onRelease();
    frame.contentWindow?.postMessage({ type: POINTER_RELEASE_MESSAGE }, '*');
  };
  return { arm: () => ownerDocument.addEventListener('pointermove', release, true), dispose };
}

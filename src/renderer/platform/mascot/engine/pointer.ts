import { gazeAt, onlyNewGazes } from '../gaze.ts';
import type { Gaze } from './gazeMotion.ts';

/** Lets a mascot watch the pointer wherever it is in the window. */
export function followPointer(host: Element, onGaze: (gaze: Gaze | null) => void): () => void {
  const page = host.ownerDocument;
  const deliver = onlyNewGazes(onGaze);
  const onMove = ({ clientX: x, clientY: y }: PointerEvent) =>
    deliver(gazeAt(host.getBoundingClientRect(), { x, y }));
  const onLeave = () => deliver(null);
  page.addEventListener('pointermove', onMove, { passive: true });
  page.documentElement.addEventListener('pointerleave', onLeave);
  return () => {
    page.removeEventListener('pointermove', onMove);
    page.documentElement.removeEventListener('pointerleave', onLeave);
    deliver(null);
  };
}

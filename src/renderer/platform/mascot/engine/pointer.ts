import { gazeAt, onlyNewGazes } from '../gaze.ts';
import type { Gaze } from './gazeMotion.ts';

type OnGaze = (gaze: Gaze | null) => void;

/** Lets a mascot watch the pointer wherever it is in the window. */
export function followPointer(host: Element, onGaze: OnGaze): () => void {
  const page = host.ownerDocument;
  return watchPointer({ within: page, leaves: page.documentElement, mark: () => host }, onGaze);
}

/** Lets the first mark in a region watch the pointer while the pointer is over the region. */
export const trackMarkGaze = (region: HTMLElement, onGaze: OnGaze): (() => void) =>
  watchPointer(
    { within: region, leaves: region, mark: () => region.querySelector('.tamb-orvo-bot-mark') },
    onGaze,
  );

interface Watch {
  within: Document | HTMLElement;
  /** The gaze ends when the pointer leaves this element. */
  leaves: HTMLElement;
  mark(): Element | null;
}

function watchPointer({ within, leaves, mark }: Watch, onGaze: OnGaze): () => void {
  const deliver = onlyNewGazes(onGaze);
  const onMove = (event: Event) => {
    const { clientX: x, clientY: y } = event as PointerEvent;
    const seen = mark();
    deliver(seen && gazeAt(seen.getBoundingClientRect(), { x, y }));
  };
  const onLeave = () => deliver(null);
  within.addEventListener('pointermove', onMove, { passive: true });
  leaves.addEventListener('pointerleave', onLeave);
  return () => {
    within.removeEventListener('pointermove', onMove);
    leaves.removeEventListener('pointerleave', onLeave);
    deliver(null);
  };
}

import { clamp } from '../../../foundation/clamp.ts';

/** Room above the lower edge of the conversation for the button that leads to its end. At the end there is none. */
const GAP_PX = 60;

/**
 * Keeps the strip in view while its message is: the controls of a long answer would otherwise be far below where the
 * reader is. Rows are moved by transforms, so `position: sticky` doesn't work here.
 */
export function keepInReach(strip: HTMLElement): () => void {
  const log = strip.closest('[role="log"]');
  const message = strip.parentElement;
  if (!log || !message) return () => {};
  let shiftPx = 0;
  const place = () => {
    const { top, bottom } = strip.getBoundingClientRect();
    const highestPx = message.getBoundingClientRect().top - (top - shiftPx);
    const toEndPx = log.scrollHeight - log.scrollTop - log.clientHeight;
    const gapPx = clamp(toEndPx, 0, GAP_PX);
    const wantedPx = log.getBoundingClientRect().bottom - gapPx - (bottom - shiftPx);
    shiftPx = clamp(wantedPx, highestPx, 0);
    strip.style.translate = `0 ${shiftPx}px`;
    strip.toggleAttribute('data-floats', shiftPx < 0);
  };
  const sizes = new ResizeObserver(place);
  sizes.observe(strip);
  sizes.observe(message);
  log.addEventListener('scroll', place, { passive: true });
  return () => {
    sizes.disconnect();
    log.removeEventListener('scroll', place);
    strip.style.translate = '';
    strip.removeAttribute('data-floats');
  };
}

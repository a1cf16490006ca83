import type { Stop } from '../../../foundation/ports/listeners.ts';

const PROPERTY = '--tamb-device-pixel-width';

/**
 * Keeps the element's width in a CSS property, rounded down to whole device pixels: in between, the desktop's text
 * blurs.
 */
export function trackDevicePixelSize(element: HTMLElement, anchor: Element = element): Stop {
  let last = '';
  const observer = new ResizeObserver(() => {
    const width = `${Math.floor(element.offsetWidth * devicePixelRatio) / devicePixelRatio}px`;
    if (width !== last) element.style.setProperty(PROPERTY, (last = width));
  });
  observer.observe(element, { box: 'device-pixel-content-box' });
  const stage = anchor.closest('.tamb-computer-stage');
  if (stage) observer.observe(stage);
  return () => {
    observer.disconnect();
    element.style.removeProperty(PROPERTY);
  };
}

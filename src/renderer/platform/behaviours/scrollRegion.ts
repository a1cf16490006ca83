import { prefersReducedMotion } from '../motion/reducedMotion.ts';
import { observeExtent } from './observeExtent.ts';

const arrowKeys: Readonly<Record<string, number>> = { ArrowLeft: -1, ArrowRight: 1 };
const keyStepPx = 40;

/** As long as a strip can scroll, it can be reached and scrolled by keyboard, and has a name. */
export function attachScrollRegion(element: HTMLElement, label: string): () => void {
  const attributes = { tabindex: '0', role: 'region', 'aria-label': label };
  const settle = () => {
    const canScroll = element.scrollWidth - element.clientWidth > 1;
    for (const [name, value] of Object.entries(attributes))
      if (!canScroll) element.removeAttribute(name);
      else if (element.getAttribute(name) !== value) element.setAttribute(name, value);
  };

  const onKeyDown = (event: KeyboardEvent) => {
    const direction = arrowKeys[event.key];
    const hasModifier = event.altKey || event.ctrlKey || event.metaKey || event.shiftKey;
    if (!direction || hasModifier || event.target !== element) return;
    event.preventDefault();
    element.scrollBy({
      left: direction * keyStepPx,
      behavior: event.repeat || prefersReducedMotion() ? 'instant' : 'smooth',
    });
  };

  const release = observeExtent(element, settle);
  element.addEventListener('keydown', onKeyDown);
  return () => {
    release();
    element.removeEventListener('keydown', onKeyDown);
    for (const name of Object.keys(attributes)) element.removeAttribute(name);
  };
}

import { createActivationGate } from '../../../foundation/page/activationGate.ts';
import { stageMarkers } from './markers.ts';
import { easingOf, mayAnimate, STAGE_MOTION_MS } from './motion.ts';
import './stage.css';

/** Dims the page behind a stage. A click on it closes the stage. */
export function createStageScrim(stage: HTMLElement, onClose: () => void): { leave(): void } {
  const page = stage.ownerDocument;
  const scrim = page.createElement('div');
  scrim.setAttribute('aria-hidden', 'true');
  scrim.dir = 'ltr';
  scrim.setAttribute(stageMarkers.scrim, '');
  scrim.append(page.createElement('div'));
  const gate = createActivationGate();
  const stopWatching = gate.watch(page);
  scrim.addEventListener('click', ({ target }) => {
    if (target === scrim && gate.allows()) onClose();
  });
  if (stage.closest('[data-tamb-overlay-layer]')) stage.before(scrim);
  else page.body.append(scrim);

  const fade = (from: string, to: string, curve: 'enter' | 'exit') =>
    scrim.animate(
      { opacity: [from, to] },
      { duration: STAGE_MOTION_MS, easing: easingOf(scrim, curve), fill: 'both' },
    );
  if (mayAnimate(scrim)) fade('0', '1', 'enter');

  let isLeaving = false;
  return {
    leave() {
      if (isLeaving) return;
      isLeaving = true;
      stopWatching();
      const remove = () => scrim.remove();
      if (!mayAnimate(scrim)) return remove();
      scrim.style.pointerEvents = 'none';
      fade(getComputedStyle(scrim).opacity, '0', 'exit').finished.then(remove, remove);
    },
  };
}

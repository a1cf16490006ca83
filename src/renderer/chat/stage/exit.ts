import { stageMarkers } from './markers.ts';
import { easingOf, mayAnimate, STAGE_MOTION_MS } from './motion.ts';

const EXIT_TRANSFORM = 'translateY(8px) scale(0.98)';

/** A stage that is on its way out must not react to input. */
const SWALLOWED_EVENTS = [
  'pointerdown',
  'mousedown',
  'click',
  'dblclick',
  'contextmenu',
  'keydown',
  'beforeinput',
];

function swallow(event: Event): void {
  if (event.target instanceof Element && event.target.closest(`[${stageMarkers.lent}]`)) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** Fades the stage out from wherever it is, then calls `onDone`. Returns a function that brings it back instead. */
export function playStageExit(stage: HTMLElement, onDone: () => void): () => void {
  if (!mayAnimate(stage)) {
    onDone();
    return () => {};
  }
  const marked = [...stage.querySelectorAll<HTMLElement>(`[${stageMarkers.layer}]`)];
  const layers = marked.length > 0 ? marked : [stage];
  const exit = new AbortController();

  const animations = layers.map((layer) => {
    // Read first: cancelling an entrance that is half done would make the layer jump.
    const { opacity, transform } = getComputedStyle(layer);
    for (const running of layer.getAnimations()) running.cancel();
    for (const type of SWALLOWED_EVENTS)
      layer.addEventListener(type, swallow, { capture: true, signal: exit.signal });
    return layer.animate(
      { opacity: [opacity, '0'], transform: [transform, EXIT_TRANSFORM] },
      { duration: STAGE_MOTION_MS, easing: easingOf(layer, 'exit'), fill: 'forwards' },
    );
  });

  void Promise.allSettled(animations.map(({ finished }) => finished)).then(() => {
    if (exit.signal.aborted) return;
    for (const layer of layers) layer.style.pointerEvents = 'none';
    onDone();
  });
  return () => {
    exit.abort();
    for (const layer of layers) layer.style.pointerEvents = '';
    for (const animation of animations) animation.cancel();
  };
}

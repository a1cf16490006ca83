import { type RefCallback, useCallback } from 'react';
import { observeContent, onNextFrame } from './observeContent.ts';

type Direction = 'both' | 'top' | 'bottom';
type Edge = 'top' | 'bottom';

const fadeLength = '32px';
const edgeAnimationMs = 150;
const edges: readonly Edge[] = ['top', 'bottom'];
const variables = { top: '--zell-fade-top', bottom: '--zell-fade-bottom' };
const mask =
  'linear-gradient(to bottom, transparent 0, black var(--zell-fade-top), black calc(100% - var(--zell-fade-bottom)), transparent 100%)';

/** Fades content out at each edge of its scroller that has more beyond it. */
export function useFade({ direction = 'both' }: { direction?: Direction } = {}): RefCallback<HTMLElement> {
  return useCallback(
    (scroller) => {
      if (!scroller) return;
      registerFadeProperties();
      const style = {
        'mask-image': mask,
        '-webkit-mask-image': mask,
        ...Object.fromEntries(edges.map((edge) => [variables[edge], '0px'])),
      };
      for (const [name, value] of Object.entries(style)) scroller.style.setProperty(name, value);
      const active = edges.filter((edge) => direction === 'both' || direction === edge);
      const stop =
        'ScrollTimeline' in window && 'animate' in scroller
          ? driveByScroll(scroller, active)
          : driveByMeasuring(scroller, active);
      return () => {
        stop();
        for (const name of Object.keys(style)) scroller.style.removeProperty(name);
      };
    },
    [direction],
  );
}

let areRegistered = false;

/** Only a variable that is registered as a length can be animated. */
function registerFadeProperties(): void {
  if (areRegistered || !('registerProperty' in CSS)) return;
  areRegistered = true;
  for (const edge of edges)
    CSS.registerProperty({
      name: variables[edge],
      syntax: '<length>',
      inherits: false,
      initialValue: '0px',
    });
}

/** Not among the types of the DOM yet. */
declare const ScrollTimeline: new (options: { source: Element; axis: 'block' }) => AnimationTimeline;

const scrollRanges: Record<Edge, { lengths: [string, string]; range: [string, string] }> = {
  top: { lengths: ['0px', fadeLength], range: ['0px', fadeLength] },
  bottom: { lengths: [fadeLength, '0px'], range: [`calc(100% - ${fadeLength})`, '100%'] },
};

function driveByScroll(scroller: HTMLElement, active: readonly Edge[]): () => void {
  const start = () => {
    const timeline = new ScrollTimeline({ source: scroller, axis: 'block' });
    return active.map((edge) => {
      const { lengths, range } = scrollRanges[edge];
      const options = { timeline, fill: 'both', rangeStart: range[0], rangeEnd: range[1] } as const;
      return scroller.animate({ [variables[edge]]: lengths }, options);
    });
  };
  let running = start();
  const cancel = () => {
    for (const animation of running) animation.cancel();
  };
  // The ranges were worked out for the content of that moment.
  const restart = () => {
    cancel();
    running = start();
  };
  const stopObserving = observeContent(scroller, { onResize: restart, onMutate: restart });
  return () => {
    cancel();
    stopObserving();
  };
}

function driveByMeasuring(scroller: HTMLElement, active: readonly Edge[]): () => void {
  const running = new Map<Edge, Animation>();
  const shown = new Map<Edge, string>();
  let sizes: { content: number; view: number } | null = null;

  const readSizes = () => {
    sizes = { content: scroller.scrollHeight, view: scroller.clientHeight };
    return sizes;
  };
  const paintEdge = (edge: Edge, length: string) => {
    const from = getComputedStyle(scroller).getPropertyValue(variables[edge]) || '0px';
    shown.set(edge, length);
    running.get(edge)?.cancel();
    const options = { duration: edgeAnimationMs, fill: 'forwards' } as const;
    running.set(edge, scroller.animate({ [variables[edge]]: [from, length] }, options));
  };
  const tick = () => {
    const { content, view } = sizes ?? readSizes();
    const hasMore = { top: scroller.scrollTop > 0, bottom: scroller.scrollTop + view < content - 1 };
    for (const edge of active) {
      const length = hasMore[edge] ? fadeLength : '0px';
      if ((shown.get(edge) ?? '0px') !== length) paintEdge(edge, length);
    }
  };

  const next = onNextFrame(tick);
  tick();
  scroller.addEventListener('scroll', next.request, { passive: true });
  const stopObserving = observeContent(scroller, {
    onResize() {
      readSizes();
      next.request();
    },
    onMutate() {
      sizes = null;
      next.request();
    },
  });
  return () => {
    next.cancel();
    scroller.removeEventListener('scroll', next.request);
    stopObserving();
    for (const animation of running.values()) animation.cancel();
  };
}

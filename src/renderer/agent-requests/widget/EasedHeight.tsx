import { type ComponentProps, useLayoutEffect, useRef } from 'react';
import { KitSurface } from '../../platform/app-kit/surface/KitSurface.tsx';
import { prefersReducedMotion } from '../../platform/motion/reducedMotion.ts';

const GROW_MS = 200;
const SHRINK_MS = 150;

/** A card that eases to the height of its content after a render. A change of width is followed at once. */
export function EasedCard({ children, ...attributes }: Omit<ComponentProps<typeof KitSurface>, 'ref'>) {
  const content = useRef<HTMLDivElement>(null);
  const known = useRef<{ heightPx?: number; animation?: Animation }>({});

  useLayoutEffect(() => {
    const observer = new ResizeObserver(() => (known.current.heightPx = content.current?.offsetHeight));
    if (content.current) observer.observe(content.current);
    return () => observer.disconnect();
  }, []);

  useLayoutEffect(() => {
    const card = content.current?.parentElement;
    const { heightPx: beforePx, animation } = known.current;
    const nowPx = (known.current.heightPx = content.current?.offsetHeight);
    if (!card || !beforePx || !nowPx || beforePx === nowPx || prefersReducedMotion()) return;
    const underWayPx = animation?.playState === 'running' ? card.offsetHeight : null;
    animation?.cancel();
    const toPx = card.offsetHeight;
    const fromPx = underWayPx ?? beforePx + toPx - nowPx;
    known.current.animation = card.animate(
      { height: [`${fromPx}px`, `${toPx}px`] },
      {
        duration: toPx > fromPx ? GROW_MS : SHRINK_MS,
        easing: getComputedStyle(card).getPropertyValue('--mivren-easing-heavy') || 'ease',
      },
    );
  });

  return (
    <KitSurface {...attributes} surface="elevated" inset="compact">
      <div ref={content}>{children}</div>
    </KitSurface>
  );
}

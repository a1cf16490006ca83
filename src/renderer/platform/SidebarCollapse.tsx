import { type ComponentProps, type CSSProperties, useImperativeHandle, useLayoutEffect, useRef } from 'react';
import { prefersReducedMotion } from './motion/reducedMotion.ts';
import './SidebarCollapse.css';

export interface SidebarCollapseProps extends ComponentProps<'div'> {
  expanded: boolean;
  /** The height that stays visible, in pixels or as a CSS length. */
  collapsedHeight?: number | string;
}

const timing = { duration: 200, easing: 'cubic-bezier(0.3, 0.9, 0.2, 1)' };
/** Less than this moves nothing on a screen. */
const leastChange = 0.5;

/** Folds its content away, with an animation. */
export function SidebarCollapse({
  expanded,
  collapsedHeight = 0,
  className,
  style,
  ref,
  ...attributes
}: SidebarCollapseProps) {
  const element = useRef<HTMLDivElement>(null);
  const animation = useRef<Animation | null>(null);
  const lastExpanded = useRef(expanded);
  const length = typeof collapsedHeight === 'number' ? `${collapsedHeight}px` : collapsedHeight;
  const keepsHeight = length !== '0px' && length !== '0';
  const lengthStyle = keepsHeight ? ({ '--ui-sidebar-collapse-height': length } as CSSProperties) : {};

  useImperativeHandle(ref, () => element.current!);

  useLayoutEffect(() => {
    if (expanded === lastExpanded.current) return;
    lastExpanded.current = expanded;
    const box = element.current!;
    if (typeof box.animate !== 'function') return;

    const running = animation.current;
    const interruptedAt = running && heightOf(box);
    running?.cancel();
    animation.current = null;
    if (prefersReducedMotion()) return;

    const end = heightOf(box);
    const start = interruptedAt ?? heightWhen(box, !expanded);
    if (Math.abs(end - start) < leastChange) return;
    const started = box.animate([{ height: `${start}px` }, { height: `${end}px` }], timing);
    animation.current = started;
    started.addEventListener('finish', () => {
      if (animation.current === started) animation.current = null;
    });
  }, [expanded]);

  return (
    <div
      {...attributes}
      ref={element}
      className={className ? `ui-sidebar-collapse ${className}` : 'ui-sidebar-collapse'}
      style={{ ...style, ...lengthStyle }}
      aria-hidden={!expanded || undefined}
      inert={!expanded}
      data-collapsed={expanded ? undefined : ''}
      data-expanded={expanded ? '' : undefined}
      data-has-height={keepsHeight ? '' : undefined}
      data-sidebar-collapse-clip=""
    />
  );
}

const heightOf = (box: HTMLElement) => box.getBoundingClientRect().height;

/** The height that the box would have in the other state. Nothing is painted in between. */
function heightWhen(box: HTMLElement, isExpanded: boolean): number {
  box.toggleAttribute('data-collapsed', !isExpanded);
  const height = heightOf(box);
  box.toggleAttribute('data-collapsed', isExpanded);
  return height;
}

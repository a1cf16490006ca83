import { type ComponentProps, type Ref, useCallback, useRef } from 'react';
import { classNames } from '../classNames.ts';
import { useMergedRefs } from '../mergeRefs.ts';
import { watchHeight } from './surfaceSize.ts';

/** Changes that follow each other sooner belong to one layout, and apply at once. */
const minIntervalMs = 100;

export interface AnimatedContentProps extends ComponentProps<'div'> {
  outerClassName?: string;
  outerRef?: Ref<HTMLDivElement>;
}

/** Animates its height when its content changes. */
export function AnimatedContent({ outerClassName, outerRef, ref, children, ...rest }: AnimatedContentProps) {
  const outer = useRef<HTMLDivElement>(null);
  const follow = useCallback((inner: HTMLDivElement | null) => {
    if (!inner) return;
    let changedAt = performance.now();
    return watchHeight(inner, (height) => {
      const now = performance.now();
      if (!outer.current) return;
      outer.current.style.transition = now - changedAt < minIntervalMs ? 'none' : '';
      outer.current.style.height = `${height}px`;
      changedAt = now;
    });
  }, []);
  return (
    <div
      ref={useMergedRefs(outer, outerRef)}
      className={classNames('zellds-animated-content', outerClassName)}
    >
      <div ref={useMergedRefs(follow, ref)} {...rest}>
        {children}
      </div>
    </div>
  );
}

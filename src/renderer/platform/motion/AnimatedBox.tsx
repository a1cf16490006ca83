import {
  type ComponentPropsWithoutRef,
  type CSSProperties,
  useEffectEvent,
  useLayoutEffect,
  useRef,
} from 'react';
import { prefersReducedMotion } from './reducedMotion.ts';

type BoxState = Pick<CSSProperties, 'opacity' | 'transform'>;

export interface AnimatedBoxProps extends ComponentPropsWithoutRef<'div'> {
  initial: BoxState;
  /** Where the box comes to rest. */
  target: BoxState;
  transition: { durationMs: number; easing: string };
  onComplete?: () => void;
}

/** Moves once, when it appears. Another `key` plays it again. */
export function AnimatedBox({
  initial,
  target,
  transition,
  onComplete,
  style,
  ...attributes
}: AnimatedBoxProps) {
  const box = useRef<HTMLDivElement>(null);

  const play = useEffectEvent(() => {
    if (!box.current || prefersReducedMotion()) {
      onComplete?.();
      return;
    }
    const { durationMs: duration, easing } = transition;
    const animation = box.current.animate([{ ...initial }, { ...target }], { duration, easing });
    animation.addEventListener('finish', () => onComplete?.());
    return () => animation.cancel();
  });
  // Starts before the first frame is painted, or the box would flash at its final place.
  useLayoutEffect(() => play(), []);

  return <div {...attributes} ref={box} style={{ ...style, ...target }} />;
}

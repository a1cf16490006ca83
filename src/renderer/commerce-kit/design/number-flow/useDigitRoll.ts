import { type RefObject, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { useReducedMotion } from '../media.ts';
import { type Roll, planRoll, restingCell, stripCells } from './digitRoll.ts';

export interface DigitRollProps {
  from: number;
  to: number;
  /** The highest digit of this place. */
  max: number;
  /** 0 and above rolls upwards. */
  trend: number;
  duration: number;
  enabled: boolean;
  /** Rises with each new roll; 0 before the first. */
  rollId: number;
  onComplete(): void;
}

const rollEasing = 'cubic-bezier(0.3, 0.9, 0.2, 1)';

/**
 * Rolls a strip of digits. The returned refs are `fade`, for the window whose edges fade, and `y`, for the strip that
 * moves behind it.
 */
export function useDigitRoll({
  from,
  to,
  max,
  trend,
  duration,
  enabled,
  rollId,
  onComplete,
}: DigitRollProps): {
  fade: RefObject<HTMLElement | null>;
  y: RefObject<HTMLElement | null>;
} {
  const fade = useRef<HTMLElement>(null);
  const y = useRef<HTMLElement>(null);
  const running = useRef<Run | null>(null);
  const isStill = useReducedMotion();
  const complete = useEffectEvent(onComplete);
  const directionOf = useEffectEvent(() => trend);

  // Runs before the strip is painted where it starts.
  useLayoutEffect(() => {
    const strip = y.current;
    if (!enabled || rollId === 0 || !strip) {
      // A roll that was cut short leaves no strip to go on from.
      running.current = null;
      return;
    }
    const shift = (cell: number) => `translateY(${(-100 * cell) / stripCells(max)}%)`;
    const rest = () => {
      strip.style.transform = shift(restingCell(to));
      end(running.current);
      running.current = null;
      complete();
    };
    if (isStill || from === to) return rest();

    const roll = planRoll({ from: cellOf(running.current) ?? from, to, max, trend: directionOf() });
    const animation = strip.animate(
      { transform: [shift(roll.from), shift(roll.to)] },
      { duration, easing: rollEasing, fill: 'both' },
    );
    const fadeFrom = fade.current
      ? getComputedStyle(fade.current).getPropertyValue('--zell-number-flow-fade')
      : '';
    end(running.current);
    const fading = fade.current?.animate(
      { '--zell-number-flow-fade': [fadeFrom || '0', '1', '1', '0'], offset: [0, 0.12, 0.68, 1] },
      { duration, easing: 'ease-out' },
    );
    running.current = { animation, fading, roll };
    animation.onfinish = rest;
    return () => {
      // The next roll begins where strip and edges are now.
      animation.onfinish = null;
      animation.pause();
      fading?.pause();
    };
  }, [rollId, from, to, max, duration, enabled, isStill]);

  return { fade, y };
}

interface Run {
  animation: Animation;
  fading: Animation | undefined;
  roll: Roll;
}

function end(run: Run | null): void {
  run?.animation.cancel();
  run?.fading?.cancel();
}

/** The cell at which a strip was stopped on its way. */
function cellOf(run: Run | null): number | null {
  const progress = run?.animation.effect?.getComputedTiming().progress;
  return run && typeof progress === 'number'
    ? run.roll.from + (run.roll.to - run.roll.from) * progress
    : null;
}

import { clamp } from '../../../../../../foundation/clamp.ts';

const USUAL_TICKS = 6;
const STEPS = [1, 2, 2.5, 5, 10];

export interface Scale {
  ticks: number[];
  /** From 0 to 1. Values beyond an end of the scale are clamped. */
  shareOf(value: number): number;
}

/** Unless the author gives a range, the scale goes from one round number to another. */
export function scaleFor(values: readonly number[], range?: readonly [number, number]): Scale {
  const ends = range ?? values;
  const [low, high] = [Math.min(...ends), Math.max(...ends)];
  const span = high - low || Math.abs(high) || 1;
  const power = 10 ** Math.floor(Math.log10(span / USUAL_TICKS));
  const step = power * (STEPS.find((factor) => span / (factor * power) <= USUAL_TICKS) ?? 10);
  const [first, last] = [Math.floor(low / step), Math.ceil((low + span) / step)];
  const [least, most] = range ? [low, low + span] : [first * step, last * step];
  return {
    // Without the noise of binary fractions.
    ticks: Array.from({ length: last - first + 1 }, (_, index) =>
      Number(((first + index) * step).toPrecision(12)),
    ).filter((tick) => tick >= least - step / 1e6 && tick <= most + step / 1e6),
    shareOf: (value) => clamp((value - least) / (most - least), 0, 1),
  };
}

import type { CSSProperties } from 'react';
import './simulatedLevels.css';

const SEED = [0.55, 0.9, 0.4, 1, 0.65, 0.8];

interface SimulatedLevelsProps {
  count: number;
  height: number;
  /** As if it were silent. */
  isStill?: boolean;
}

/** Bars that move as if somebody spoke, while there is no sound to measure yet. */
export const SimulatedLevels = ({ count, height, isStill }: SimulatedLevelsProps) => (
  <span
    className="tamb-kit-simulated-levels"
    data-still={isStill || undefined}
    style={{ height }}
    aria-hidden
  >
    {Array.from({ length: count }, (_, bar) => (
      <i key={bar} style={{ '--level': SEED[bar % SEED.length], '--bar': bar } as CSSProperties} />
    ))}
  </span>
);

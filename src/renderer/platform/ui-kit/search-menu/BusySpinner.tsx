import type { CSSProperties } from 'react';
import { useAnimationSync } from '../../motion/useAnimationSync.ts';
import { useControlDefaults } from '../state/controlDefaults.tsx';
import { type IconSize, iconStyle } from '../icon/iconLook.ts';
import type { KitColor } from '../styling/kitColor.ts';
import './BusySpinner.css';

const spokes = [0, 1, 2, 3, 4, 5, 6, 7];

export interface BusySpinnerProps {
  size?: IconSize;
  color?: KitColor;
  /** Left out where the spinner's surroundings already say that something is going on. */
  'aria-label'?: string;
}

/** A ring of spokes that light up one after the other. */
export function BusySpinner({ size, color = 'secondary', 'aria-label': label }: BusySpinnerProps) {
  const defaults = useControlDefaults();
  const start = useAnimationSync({ enabled: true, durationMs: 1000, syncKey: 'sweep' });
  const picture = (
    <svg
      className="ui-busy-spinner"
      viewBox="0 0 16 16"
      style={{ ...iconStyle({ size: size ?? defaults?.iconSize ?? 'sm', color }), ...sweepFrom(start) }}
      aria-hidden
    >
      {spokes.map((spoke) => (
        <path
          key={spoke}
          d="M8 4.5v-2.75"
          transform={`rotate(${spoke * 45} 8 8)`}
          style={{ '--spoke': spoke } as CSSProperties}
        />
      ))}
      <circle cx="8" cy="8" r="1" />
    </svg>
  );
  if (!label) return picture;
  return (
    <span role="progressbar" aria-label={label}>
      {picture}
    </span>
  );
}

/** `start` is undefined where motion is unwelcome, and the spokes then stand still. */
const sweepFrom = (start: string | undefined) =>
  ({ '--sweep': start === undefined ? 'none' : undefined, '--sweep-start': start }) as CSSProperties;

import type { CSSProperties } from 'react';
import { type IconSize, iconSizePx } from '../icon/iconLook.ts';
import { clampFraction, ProgressBox, type ProgressBoxProps } from './ProgressBox.tsx';
import './ProgressRing.css';
import { useSpin } from '../buttons/useSpin.ts';

const radius = 6;
const lineWidth = 2;
const circumference = 2 * Math.PI * radius;
/** Lines may stand out of the ring's box a little. */
const bleedPx = 1;
const turningFraction = 0.3;
/** A still arc would seem to show how far it is. A ring of dots doesn't. */
const stillDots = `0 ${circumference / 8}`;

export interface ProgressRingProps extends ProgressBoxProps {
  /** From 0 to 1. */
  value?: number;
  /** In pixels. */
  size?: number;
  indeterminate?: boolean;
}

export function ProgressRing({ value = 0, size = 14, indeterminate = false, ...rest }: ProgressRingProps) {
  const spin = useSpin(indeterminate);
  const kinds = [
    'ui-progress-ring',
    indeterminate && 'ui-progress-indeterminate',
    spin.isPaused && 'ui-progress-paused',
  ];
  return (
    <ProgressBox
      {...rest}
      kind={kinds.filter(Boolean).join(' ')}
      value={indeterminate ? null : value}
      boxStyle={{ width: size, height: size }}
    >
      <RingDrawing value={value} size={size} indeterminate={indeterminate} spinStyle={spin.style} />
    </ProgressBox>
  );
}

export interface ProgressRingGlyphProps {
  value?: number;
  size?: IconSize;
  indeterminate?: boolean;
  trackStyle?: CSSProperties;
  fillStyle?: CSSProperties;
}

/** The ring alone, for places that say the progress in words. */
export function ProgressRingGlyph({
  value = 0,
  size = 14,
  indeterminate = false,
  ...styles
}: ProgressRingGlyphProps) {
  const spin = useSpin(indeterminate);
  return (
    <RingDrawing
      {...styles}
      value={value}
      size={iconSizePx(size)}
      indeterminate={indeterminate}
      spinStyle={spin.style}
    />
  );
}

interface RingDrawingProps extends Required<Pick<ProgressRingGlyphProps, 'value' | 'indeterminate'>> {
  size: number;
  spinStyle: CSSProperties | undefined;
  trackStyle?: CSSProperties;
  fillStyle?: CSSProperties;
}

function RingDrawing({ value, size, indeterminate, spinStyle, trackStyle, fillStyle }: RingDrawingProps) {
  const arc = circumference * (indeterminate ? turningFraction : clampFraction(value));
  const isStill = indeterminate && !spinStyle;
  const circle = { cx: 8, cy: 8, r: radius, fill: 'none', stroke: 'currentColor', strokeWidth: lineWidth };
  return (
    <svg
      className="ui-progress-ring-svg"
      data-indeterminate={indeterminate ? '' : undefined}
      width={size + 2 * bleedPx}
      height={size + 2 * bleedPx}
      viewBox="0 0 16 16"
      style={{ margin: -bleedPx, ...spinStyle }}
      aria-hidden
    >
      <circle {...circle} className="ui-progress-ring-track" style={trackStyle} />
      {arc > 0 && (
        <circle
          {...circle}
          className="ui-progress-ring-fill"
          style={fillStyle}
          strokeDasharray={isStill ? stillDots : `${arc} ${circumference - arc}`}
          strokeLinecap="round"
        />
      )}
    </svg>
  );
}

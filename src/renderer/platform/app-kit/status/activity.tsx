import type { ComponentPropsWithRef, CSSProperties } from 'react';
import { useAnimationSync } from '../../motion/useAnimationSync.ts';
import { composeStyle } from '../../ui-kit/styling/composeStyle.ts';
import { useSpin } from '../../ui-kit/buttons/useSpin.ts';
import './activity.css';

type SpanProps = Omit<ComponentPropsWithRef<'span'>, 'children'>;

export interface KitTypingIndicatorProps extends SpanProps {
  size?: 'sm' | 'md';
  /** "working" is the calmer one: a Bot may work for minutes. */
  variant?: 'typing' | 'working';
}

export const KitTypingIndicator = ({
  size = 'md',
  variant = 'typing',
  className,
  style,
  ...attributes
}: KitTypingIndicatorProps) => (
  <span
    {...attributes}
    {...composeStyle({ rootClass: 'tamb-message-typing', className, style })}
    data-size={size}
    data-variant={variant}
    aria-hidden
  >
    <span className="tamb-message-typing__dot" />
    <span className="tamb-message-typing__dot" />
    <span className="tamb-message-typing__dot" />
  </span>
);

export interface KitShimmerTextProps extends ComponentPropsWithRef<'span'> {
  isPaused?: boolean;
}

/** Words for what is still going on. */
export function KitShimmerText({ isPaused = false, className, style, ...attributes }: KitShimmerTextProps) {
  // In step with all others, so the light doesn't start anew with each new word.
  const animationDelay = useAnimationSync({ enabled: !isPaused, durationMs: 2000, syncKey: 'shimmer' });
  return (
    <span
      {...attributes}
      {...composeStyle({
        rootClass: 'tamb-shimmer-text',
        styles: [animationDelay !== undefined && { animationDelay }],
        className,
        style,
      })}
      data-paused={isPaused ? '' : undefined}
    />
  );
}

const spinnerSizes = { sm: 14, md: 16, lg: 24 };

export interface KitSpinnerProps extends SpanProps {
  /** In pixels, or by name. */
  size?: number | keyof typeof spinnerSizes;
  borderWidth?: number;
  inheritColor?: boolean;
  paused?: boolean;
}

export function KitSpinner({
  size = 24,
  borderWidth = 2,
  inheritColor = false,
  paused = false,
  className,
  style,
  ...attributes
}: KitSpinnerProps) {
  const { style: inStep } = useSpin(true);
  const side = typeof size === 'number' ? size : spinnerSizes[size];
  const ring = { cx: side / 2, cy: side / 2, r: (side - borderWidth) / 2 };
  const spin: CSSProperties = { ...inStep, animationPlayState: paused ? 'paused' : undefined };
  return (
    <span
      {...attributes}
      {...composeStyle({
        rootClass: 'tamb-kit-spinner',
        styles: { width: side, height: side },
        className,
        style,
      })}
      data-inherit-color={inheritColor || undefined}
      aria-hidden
    >
      <svg viewBox={`0 0 ${side} ${side}`} strokeWidth={borderWidth} style={spin}>
        <circle {...ring} />
        <circle {...ring} pathLength={100} strokeDasharray="28 72" />
      </svg>
    </span>
  );
}

import type { CSSProperties, ReactNode, Ref } from 'react';
import { type BotColor, themeInk } from './design/colors.ts';
import { MascotSourceView } from './MarkSourceView.tsx';
import './BotMark.css';

export interface BotMarkProps {
  /** Which drawn mascot the mark shows. */
  sourceId: string;
  color?: BotColor;
  state?: string;
  /** A colour of its own, in place of the Bot's. */
  ink?: string;
  eyeColor?: string;
  className?: string;
  style?: CSSProperties;
  children?: ReactNode;
  ref?: Ref<HTMLSpanElement>;
}

const rootClass = 'tamb-orvo-bot-mark tamb-orvo-bot-mark--mirror tamb-bot-mark';

/** A small Bot that moves as its source does. */
export function BotMark({
  sourceId,
  color,
  state = 'idle',
  ink = color && themeInk(color),
  eyeColor,
  className,
  style,
  children,
  ref,
}: BotMarkProps) {
  const colors = {
    ...(ink === undefined ? {} : { '--tamb-mark-ink': ink }),
    ...(eyeColor === undefined ? {} : { '--tamb-mark-eye': eyeColor }),
  };
  return (
    <span
      ref={ref}
      aria-hidden
      className={className ? `${rootClass} ${className}` : rootClass}
      data-orvo-state={state}
      style={{ ...colors, ...style }}
    >
      <MascotSourceView sourceId={sourceId} size="100%" />
      {children}
    </span>
  );
}

import type { ComponentPropsWithRef } from 'react';
import { useTranslate } from '../../messages/useTranslate.ts';
import { composeStyle } from '../../ui-kit/styling/composeStyle.ts';
import './KitStepDots.css';
import { text } from '../messages.ts';

export interface KitStepDotsProps extends Omit<ComponentPropsWithRef<'div'>, 'children'> {
  count: number;
  activeIndex: number;
  /** What the dots lie on. */
  tone?: 'surface' | 'media';
  label?: string;
  /** Of many steps, only those around the active one are shown. */
  maxDots?: number;
}

export function KitStepDots({
  count,
  activeIndex,
  tone = 'surface',
  label,
  maxDots,
  className,
  style,
  ...attributes
}: KitStepDotsProps) {
  const say = useTranslate();
  const shown = maxDots === undefined ? count : Math.min(count, Math.max(1, maxDots));
  const first = Math.min(Math.max(activeIndex - Math.floor(shown / 2), 0), count - shown);
  return (
    <div
      {...attributes}
      {...composeStyle({ rootClass: 'tamb-kit-step-dots', className, style })}
      role="img"
      aria-label={label ?? say(text.step, { step: activeIndex + 1, count })}
      data-tone={tone}
    >
      {Array.from({ length: shown }, (_, place) => (
        <span key={first + place} data-active={first + place === activeIndex ? '' : undefined} />
      ))}
    </div>
  );
}
